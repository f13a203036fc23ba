/**
 * The type of answers in which ten thousands of rows travel without the names of their fields. Who doesn't ask for it,
 * such as a program with an API key, is sent plain rows.
 */
export const packedType = 'application/json;rows=packed';
