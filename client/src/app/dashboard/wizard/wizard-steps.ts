/*
 * Lists the guide's steps with the pages they open and the films that explain them. The table
 * holds what differs by step, and the export adds the heading, the text and the hint, whose
 * message keys follow from the place in the table.
 */
import { madeText } from '@common/localization/message';
import type { Film } from '@core/environment';
import { PageUrl } from '@core/page-url';
import type { IconName } from '@kit/icons/icon.component';

/** A step of the guide. Titles and texts are message keys. */
export interface WizardStep {
  title: Message;
  icon: IconName;
  heading: Message;
  text: Message;
  /** The hint, which is shown as markup. */
  hint: Message;
  /**
   * The text is the message key of the link, and the page is the address it opens, with its query
   * if it has one.
   */
  pages: [text: Message, page: string][];
  /**
   * The film is the key under which the guide looks up whether the installation has it; the length
   * is written out by hand.
   */
  tutorials: [film: Film, title: Message, length: string][];
}

/** The address of a page whose Back leads to the guide again. */
const andBack = (page: string) => `${page}?back=${PageUrl.Dashboard}`;

/**
 * The order is a contract: places 1 to 5 match the tasks in WizardData, with the welcome before
 * and the end after them. A step put in or moved here has to be moved there too.
 */
const steps: Omit<WizardStep, 'heading' | 'text' | 'hint'>[] = [
  { title: 'Start', icon: 'dashboard', pages: [], tutorials: [] },
  {
    title: 'Contacts',
    icon: 'contacts',
    pages: [['Contact-Register', andBack(PageUrl.Contact)]],
    tutorials: [
      ['contact', 'T-Register-Contact', '5:04'],
      ['contactImport', 'T-Contact-Excel-Import', '2:34'],
    ],
  },
  { title: 'Share-Holders', icon: 'pie', pages: [['Shareholders-Register', PageUrl.ShareHolders]], tutorials: [] },
  {
    title: 'Products',
    icon: 'product',
    pages: [
      ['Product-Register', andBack(PageUrl.Product)],
      ['Service-Register', andBack(PageUrl.Service)],
    ],
    tutorials: [
      ['product', 'T-Register-Product', '6:00'],
      ['productImport', 'T-Product-Excel-Import', '2:31'],
    ],
  },
  {
    title: 'Banking',
    icon: 'bank',
    pages: [
      ['Bank-Register', andBack(PageUrl.Bank)],
      ['Cash-Register', andBack(PageUrl.Cash)],
    ],
    tutorials: [['bank', 'T-Register-Bank', '2:27']],
  },
  {
    title: 'Opening-Balance',
    icon: 'accounting',
    pages: [['Opening-Balance-Register', PageUrl.OpeningBalance]],
    tutorials: [['openingBalance', 'T-Opening-Balance', '5:13']],
  },
  {
    title: 'Finish',
    icon: 'invoice',
    pages: [['Invoice-Issue', PageUrl.Sales]],
    tutorials: [
      ['invoice', 'T-Invoice', '4:57'],
      ['receivePay', 'T-Receive-Pay', '2:48'],
      ['accounts', 'T-Chart-Of-Accounts', '2:52'],
      ['revenue', 'T-Revenue', '3:03'],
      ['expense', 'T-Expense', '2:35'],
    ],
  },
];

/**
 * Place 0 gives Wizard-Title-1, Wizard-Text-11 and Wizard-Text-12; place 6 gives 7, 71 and 72.
 * Moving a step therefore changes which messages it shows.
 */
export const wizardSteps = steps.map((step, place): WizardStep => ({
  ...step,
  heading: madeText(`Wizard-Title-${place + 1}`),
  text: madeText(`Wizard-Text-${place + 1}1`),
  hint: madeText(`Wizard-Text-${place + 1}2`),
}));
