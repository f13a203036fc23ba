const sign = 'all the same ';

/**
 * The mark of a state, as a save sends it once the user has agreed to overwrite what others have saved since. The server
 * still has to know the state: what nobody has typed is to stay.
 */
export const overruling = (mark: string): string => (overrules(mark) ? mark : sign + mark);

export const overrules = (mark: unknown): boolean => typeof mark === 'string' && mark.startsWith(sign);
