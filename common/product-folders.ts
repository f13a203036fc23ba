/** A folder of the counter as it is stored: its products by their ids. */
export interface SavedFolder {
  name: string;
  folders: SavedFolder[];
  items: number[];
}

const empty: SavedFolder = { name: '', folders: [], items: [] };

/** Folders by their names. Several of one name are told apart by their order. */
function byName(folders: SavedFolder[]): Map<string, SavedFolder> {
  const counts = new Map<string, number>();
  return new Map(
    folders.map((folder) => {
      const count = (counts.get(folder.name) ?? 0) + 1;
      counts.set(folder.name, count);
      return [`${count} ${folder.name}`, folder];
    }),
  );
}

/**
 * A stored folder with what somebody has changed in it, who knew it as `before`. What others have changed meanwhile stays
 * too. Of a folder that one has deleted while another put something into it, just that is left.
 */
export function mergedFolder(before: SavedFolder, stored: SavedFolder, own: SavedFolder): SavedFolder {
  const items = [before, stored, own].map((folder) => new Set(folder.items));
  const folders = [before, stored, own].map((folder) => byName(folder.folders));
  // What one side alone has is new there, or the other has deleted it.
  const stays = ([known, ...now]: (Set<unknown> | Map<unknown, unknown>)[], key: unknown) =>
    !known.has(key) || now.every((one) => one.has(key));
  return {
    name: own.name,
    folders: [...new Map([...folders[1], ...folders[2]])].flatMap(([key, { name }]) => {
      const [known, there, here] = folders.map((one) => one.get(key) ?? empty);
      const folder = { ...mergedFolder(known, there, here), name };
      return stays(folders, key) || folder.items.length || folder.folders.length ? folder : [];
    }),
    items: [...new Set([...stored.items, ...own.items])].filter((id) => stays(items, id)),
  };
}

/** The same for whole trees in the form in which they are stored. A text that is no tree gives way to the new one. */
export function mergedTree(before: string, stored: string, own: string): string {
  if (stored === before) return own;
  try {
    const [known, there, here] = [before, stored, own].map((text) => (text ? JSON.parse(text) : empty) as SavedFolder);
    return JSON.stringify(mergedFolder(known, there, here));
  } catch {
    return own;
  }
}
