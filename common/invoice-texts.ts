/** How many characters the texts of an invoice have room for. */
export const longestDescription = 4000;
export const longestNote = 20_000;
