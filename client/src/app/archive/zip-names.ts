/**
 * The names of files in one zip. Files of the same name are numbered, also where only small and capital letters differ,
 * which many devices don't tell apart; folders in a name are left out.
 */
export function zipNames(names: string[]): string[] {
  const plain = names.map((name) => name.split(/[\\/]/).at(-1) || 'file');
  const taken = new Set(plain.map((name) => name.toLowerCase()));
  const given = new Set<string>();
  return plain.map((name) => {
    const dot = name.lastIndexOf('.');
    const [stem, end] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ''];
    let unique = name;
    for (
      let number = 2;
      given.has(unique.toLowerCase()) || (unique !== name && taken.has(unique.toLowerCase()));
      number++
    ) {
      unique = `${stem} (${number})${end}`;
    }
    given.add(unique.toLowerCase());
    return unique;
  });
}
