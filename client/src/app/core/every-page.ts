import type { LoadOptions, Page } from '@common/filter';

const pageSize = 1000;

/** Reads all records of a list, page by page. */
export async function everyPage<T>(load: (options: LoadOptions) => Promise<Page<T>>): Promise<T[]> {
  const records: T[] = [];
  for (;;) {
    const { data } = await load({ skip: records.length, take: pageSize });
    records.push(...data);
    if (data.length < pageSize) return records;
  }
}
