import { isReachable } from '@core/closable-window';
import type { Tour, TourStep } from './intro.service';

/** A step that points at an element by its id; its text has the key of the title and "-M" behind it. */
const at = (id: string, key: string): TourStep => ({ element: `#${id}`, title: key, intro: `${key}-M` });

/** A step whose texts name the kind of record. */
const about = (kind: string, id: string, key: string, ...more: string[]): TourStep => ({
  element: `#${id}`,
  title: [key, kind],
  intro: [`${key}-M`, kind, ...more],
});

/**
 * Finds a button in the last header: an editor may stand in a popup, and the header of the page beneath is not its own.
 */
const headerButton = (icon: string) => () =>
  [...document.querySelectorAll(`app-app-header [data-icon="${icon}"]`)]
    .map((drawing) => drawing.closest('button')!)
    .find(isReachable);
const save: TourStep = { element: headerButton('save'), title: 'I-Save', intro: 'I-Save-M', beside: true };
const create = (kind: string): TourStep => ({
  element: headerButton('doc-new'),
  title: ['I-New', kind],
  intro: ['I-New-M', kind],
  beside: true,
});

export const buildContact = (): Tour => ({
  id: 'contact',
  steps: [
    about('Contact', 'code', 'I-Code', '6'),
    at('company', 'I-C-Company'),
    at('title', 'I-C-Title'),
    at('display', 'I-C-Display'),
    at('category', 'I-C-Category'),
    about('Contact', 'image', 'I-Image'),
    save,
    create('Contact'),
  ],
});

/** The tour of the product's editor. Its tabs hold some of the elements: `openTab` shows one by its place. */
export const buildProduct = (openTab: (tab: number) => void): Tour => ({
  id: 'product',
  after: () => openTab(0),
  steps: [
    about('Product', 'code', 'I-Code', '6'),
    at('pr-code', 'I-P-Product-Code'),
    at('barcode', 'I-P-Barcode'),
    at('category', 'I-P-Category'),
    about('Product', 'image', 'I-Image'),
    { ...at('price-list', 'I-P-Price-List'), before: () => openTab(0) },
    { ...at('sales-info', 'I-P-Sales-Info'), before: () => openTab(0) },
    { ...at('multi-unit', 'I-P-Multi-Unit'), before: () => openTab(1) },
    { ...at('rop', 'I-P-ROP'), before: () => openTab(2) },
    { ...at('tax', 'I-P-Tax'), before: () => openTab(3) },
    save,
    create('Product'),
  ],
});

export const buildService = (openTab: (tab: number) => void): Tour => ({
  id: 'service',
  after: () => openTab(0),
  steps: [
    about('Service', 'code', 'I-Code', '6'),
    at('pr-code', 'I-S-Service-Code'),
    at('barcode', 'I-S-Barcode'),
    at('category', 'I-S-Category'),
    about('Service', 'image', 'I-Image'),
    { ...at('price-list', 'I-S-Price-List'), before: () => openTab(0) },
    { ...at('sales-info', 'I-S-Sales-Info'), before: () => openTab(0) },
    { ...at('tax', 'I-S-Tax'), before: () => openTab(2) },
    save,
    create('Service'),
  ],
});

const money = (id: Tour['id'], kind: string, info: string): Tour => ({
  id,
  steps: [
    about(kind, 'code', 'I-Code', '4'),
    at('info', info),
    about(kind, 'default', 'I-Default'),
    save,
    create(kind),
  ],
});
export const buildBank = () => money('bank', 'Bank', 'I-B-Info');
export const buildCash = () => money('cash', 'Cash', 'I-CS-Info');
export const buildPettyCash = () => money('petty-cash', 'PettyCash', 'I-PC-Info');

/** The tour of the shareholders. The first row of the grid is there already, empty or not. */
export const buildShareholders = (): Tour => ({
  id: 'shareholder',
  steps: [
    { ...at('', 'I-SH-Select'), element: 'tbody tr td:nth-child(2)' },
    { ...at('', 'I-SH-Percent'), element: 'tbody tr td:nth-child(3)' },
    at('add', 'I-SH-Add'),
    at('sum', 'I-SH-Sum'),
    save,
  ],
});

export const buildOpeningBalance = (): Tour => {
  const part = (panel: 'green' | 'red', place: number, key: string) => ({
    ...at('', key),
    element: `.panel.${panel} > :nth-child(${place})`,
  });
  return {
    id: 'opening-balance',
    steps: [
      part('green', 2, 'I-O-Bank'),
      part('green', 5, 'I-O-Product'),
      part('green', 6, 'I-O-Debtor'),
      part('green', 7, 'I-O-Notes'),
      part('green', 8, 'I-O-Checks'),
      part('red', 2, 'I-O-Creditors'),
      part('red', 3, 'I-O-Notes-Payable'),
    ],
  };
};

/** The tour that shows where the guide for a new business is found again. */
export const buildCloseWizard = (openHelp: () => void): Tour => ({
  id: 'close-wizard',
  steps: [
    { ...at('help', 'I-W-Close-Wizard'), beside: true },
    {
      element: '.show-wizard',
      title: 'I-W-Close-Wizard',
      intro: 'I-W-Close-Wizard-2-M',
      beside: true,
      before: openHelp,
    },
  ],
});
