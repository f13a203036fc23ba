/** Message keys with their texts, Persian first. The same key stands in one area's file only. */
export type Texts = Record<string, readonly [fa: string, en: string]>;
