/**
 * By what an address names a question of the server that the user has answered: it has no room for whole sentences. Each
 * line has a mark of its own, for the questions about several records are put together.
 */
export function marksOfQuestion(text: string): string[] {
  return text.split('\n').map((line) => {
    let sum = 0;
    for (const letter of line) sum = (Math.imul(sum, 31) + letter.codePointAt(0)!) >>> 0;
    return sum.toString(36);
  });
}
