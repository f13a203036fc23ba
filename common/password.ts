/** At least 8 characters, with a digit and something else. */
export function isStrongPassword(password: string): boolean {
  return password.length >= 8 && /\d/.test(password) && /\D/.test(password);
}
