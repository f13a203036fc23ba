import { Type } from '../../common/calls/schema';

// What people type about themselves, in the bodies of calls.

export const Line = (maxLength: number, minLength = 0) => Type.String({ maxLength, minLength });
export const Email = Type.String({ maxLength: 200, pattern: '^$|^[^\\s@]+@[^\\s@]+\\.[^\\s@]+$' });
export const Phone = Type.String({ pattern: '^[0-9]{11}$' });
export const Password = Line(200);
export const Code = Line(10);
