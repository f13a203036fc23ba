import type { Page } from '@playwright/test';

/**
 * The numbers of which a page shows only a part: boxes around them end there, or columns that stay in sight lie over
 * them. Such a number reads as another one.
 */
export const cutFigures = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const isNumber = (text: string) => /\p{Nd}.*\p{Nd}/u.test(text) && !/\p{L}/u.test(text);
    /** What is left of a stretch between left and right when something lies over one of its ends. */
    const uncovered = ([left, right]: number[], over: DOMRect) => {
      if (over.right <= left || over.left >= right) return [left, right];
      return over.left <= left ? [Math.min(over.right, right), right] : [left, over.left];
    };
    const boxes = [...document.querySelectorAll('input')].filter((box) => isNumber(box.value) && box.checkVisibility());
    const found = boxes
      .filter((box) => box.clientWidth && box.scrollWidth > box.clientWidth + 1)
      .map((box) => `${box.value} doesn't fit into its box`);
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const node = texts.currentNode as Text;
      const around = node.parentElement!;
      // Where a text ends in dots, these leave such a number out whole.
      if (!isNumber(node.data) || around.matches('.lg-whole')) continue;
      if (!around.checkVisibility({ visibilityProperty: true })) continue;
      const range = document.createRange();
      range.selectNodeContents(node);
      const whole = range.getBoundingClientRect();
      let seen = [Math.max(whole.left, 0), Math.min(whole.right, innerWidth)];
      for (let box: Element | null = around; box; box = box.parentElement) {
        if (['inline', 'contents'].includes(getComputedStyle(box).display)) continue;
        if (getComputedStyle(box).overflowX === 'visible') continue;
        const start = box.getBoundingClientRect().left + box.clientLeft;
        seen = [Math.max(seen[0], start), Math.min(seen[1], start + box.clientWidth)];
      }
      const cell = around.closest('td, th');
      if (cell && !cell.matches('.fixed')) {
        const fixed = cell.parentElement!.querySelectorAll(':scope > .fixed');
        const covers = cell.closest('lg-grid')?.querySelectorAll(':scope > .cover') ?? [];
        for (const over of [...fixed, ...covers]) seen = uncovered(seen, over.getBoundingClientRect());
      }
      const width = seen[1] - seen[0];
      if (width > 1 && width < whole.width - 1) found.push(`${node.data.trim()} is cut to ${Math.round(width)} px`);
    }
    return found;
  });
