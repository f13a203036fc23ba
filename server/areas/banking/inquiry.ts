/*
 * Answers paid questions about people, companies, cards and accounts from the context's
 * registries. The loop at the end registers one call for each inquiry name, and each call runs
 * through `inquire`: it reads the fields, checks the credit, asks, and then spends the tokens and
 * logs in one transaction. That order keeps a malformed number or a low credit free of charge. A
 * declined question is answered with result 0, whereas one that found nothing has result 1 with
 * `matched` false, and is paid for. Titles and prices stand in one table, which `inquiry/info`
 * reads too.
 */
import { iranianBanks } from '../../../common/banks';
import { line } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { ActionType } from '../../../common/enums';
import { madeText } from '../../../common/localization/message';
import {
  type InquiryField,
  inquiryFields,
  type InquiryName,
  inquiryNames,
  inquiryRight,
} from '../../../common/open-banking';
import { readDay } from '../../../common/wire-date';
import { type Language, yearAction, type YearContext, yearRead } from '../../http/calls';
import { Declined, malformed } from '../../outside/declined';
import { accountNumber, cardNumber, ibanParts, mobileNumber, nationalCode, numberLike } from '../../outside/numbers';
import type { AccountEntry, Party } from '../../outside/registries';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { spendTokens } from '../../store/business';
import { wordsOf } from './connection';

/** Brings what was typed into its bare form. A malformed number is declined here, before it costs anything. */
const readers: Record<InquiryField, (text: string) => string> = {
  nationalCode,
  cardNumber,
  mobile: mobileNumber,
  account: accountNumber,
  // `ibanParts` also splits off the bank and the account number. These are dropped here and read
  // again in `ofIban`, so that what is asked about stays one text.
  iban: (text) => ibanParts(text).iban,
  // Ten digits pass as well as fourteen, so a person's national code is accepted in this field.
  nationalId: (text) => numberLike(/^\d{10,14}$/, text, 'Legal-Id'),
  postalCode: (text) => numberLike(/^\d{10}$/, text, 'Postal-Code'),
  bank: (text) => numberLike(/^\d{3}$/, text, 'Bank'),
  // The time of day is of no use here: `bornOn` compares the day with the beginning of the stored
  // date.
  birthDate: (text) => {
    const day = readDay(text);
    if (!day) throw malformed('BirthDate');
    return day;
  },
};

/**
 * The type promises every field, but at run time only those listed in `inquiryFields` for the
 * inquiry are there. An `ask` that reads another one gets undefined, and the compiler won't tell.
 */
type Asked = Record<InquiryField, string>;
/** What an inquiry has found: facts by their labels, or the key of a sentence when there is nothing. */
type Found = Partial<Record<MessageKey, string>> | MessageKey;
/**
 * `ask` only looks things up. Paying, logging and translating are left to `inquire`, so a new
 * inquiry needs none of them.
 */
type Inquiry = { title: MessageKey; token: number; ask(context: YearContext, asked: Asked): Found };

/**
 * Labels whose values are marked with `copy` in the answer. They are compared before translation,
 * so they must be spelled as the facts' keys are.
 */
const copied = ['IBAN', 'Account-Number', 'Address'];

const bankName = ({ name, english }: (typeof iranianBanks)[0], language: Language) =>
  language === 'fa' ? name : english;

/**
 * A party without a recorded birth date passes, as there is nothing to contradict. The stored date
 * may carry a time: '1990-02-03T00:00:00' starts with '1990-02-03'.
 */
const bornOn = ({ birthDate }: Party, day: string) => !birthDate || birthDate.startsWith(day);

/**
 * An IBAN holds its bank's code and the account number, so the account is looked up by these two.
 */
function ofIban(context: YearContext, iban: string) {
  const { bankCode, accountNumber } = ibanParts(iban);
  return context.registries.account(context, bankCode, accountNumber);
}

const ofCard = (context: YearContext, { cardNumber }: Asked) => context.registries.accountOfCard(context, cardNumber);

/** The answer to "do these belong together?": yes or no, and nothing about the owner. */
const verdict = ({ language }: YearContext, matches: boolean): Found =>
  matches ? { Result: textOf(language, 'Inquiry-Matched') } : 'Inquiry-Not-Matched';

/**
 * An unknown account, or one without an owner, compares undefined with the code and so belongs to
 * nobody. Only after that is it certain that `account.owner` can be read.
 */
const owns = (account: AccountEntry | null, { nationalCode, birthDate }: Asked) =>
  account?.owner?.nationalCode === nationalCode && bornOn(account.owner, birthDate);

/**
 * `numbers` picks which of the account's numbers are told; the bank and the holder are told in any
 * case. Inquiry `card` passes none, so its answer has just those two.
 */
function accountFacts({ language }: YearContext, account: AccountEntry | null, ...numbers: string[]): Found {
  if (!account) return 'Inquiry-Unknown-Bank';
  const all: Record<string, string> = { IBAN: account.iban, 'Account-Number': account.accountNumber };
  return {
    ...Object.fromEntries(numbers.map((label) => [label, all[label]])),
    Bank: bankName(
      iranianBanks.find(({ code }) => code === account.bankCode)!,
      language,
    ),
    'Holder-Name': account.owner?.name,
  };
}

const inquiries: Record<InquiryName, Inquiry> = {
  nationalIdentity: {
    title: 'Inquiry-Person',
    token: 5,
    // A code that nobody has and a birth date that differs get different sentences. Without a last
    // name the whole name takes its place.
    ask(context, { nationalCode, birthDate }) {
      const person = context.registries.party(context, nationalCode);
      if (!person) return 'Inquiry-Unknown';
      if (!bornOn(person, birthDate)) return 'Inquiry-Not-Matched';
      return { FirstName: person.firstName, LastName: person.lastName || person.name, 'National-Code2': nationalCode };
    },
  },
  legalIdentity: {
    title: 'Inquiry-Company',
    token: 5,
    ask(context, { nationalId }) {
      const company = context.registries.party(context, nationalId);
      if (!company) return 'Inquiry-Unknown';
      const { name, registrationNumber, economicCode, address } = company;
      return { Name: name, 'Registration-Number': registrationNumber, 'Economic-Code': economicCode, Address: address };
    },
  },
  postalCode: {
    title: 'Inquiry-Postal-Code',
    token: 4,
    // A resident whose address isn't recorded counts as unknown, since the address is what was
    // asked for.
    ask(context, { postalCode }) {
      const resident = context.registries.resident(context, postalCode);
      return resident?.address ? { City: resident.city, Address: resident.address } : 'Inquiry-Unknown';
    },
  },
  checkMobileAndNationalCode: {
    title: 'Inquiry-Mobile-Owner',
    token: 3,
    // An unknown person has no mobile to compare, so the answer is a plain "no match" and doesn't
    // reveal that the code is unknown.
    ask: (context, { nationalCode, mobile }) =>
      verdict(context, context.registries.party(context, nationalCode)?.mobile === mobile),
  },
  checkCardAndNationalCode: {
    title: 'Inquiry-Card-Owner',
    token: 3,
    ask: (context, asked) => verdict(context, owns(ofCard(context, asked), asked)),
  },
  checkIbanAndNationalCode: {
    title: 'Inquiry-Iban-Owner',
    token: 3,
    ask: (context, asked) => verdict(context, owns(ofIban(context, asked.iban), asked)),
  },
  iban: {
    title: 'IBan-Service',
    token: 1,
    ask: (context, { iban }) => accountFacts(context, ofIban(context, iban), 'IBAN', 'Account-Number'),
  },
  card: { title: 'Inquiry-Card', token: 1, ask: (context, asked) => accountFacts(context, ofCard(context, asked)) },
  cardToIban: {
    title: 'Convert-Card-To-Iban',
    token: 2,
    ask: (context, asked) => accountFacts(context, ofCard(context, asked), 'IBAN'),
  },
  cardToAccount: {
    title: 'Convert-Card-To-Account',
    token: 2,
    ask: (context, asked) => accountFacts(context, ofCard(context, asked), 'Account-Number'),
  },
  accountToIBAN: {
    title: 'Convert-Account-To-Iban',
    token: 2,
    ask: (context, { bank, account }) =>
      accountFacts(context, context.registries.account(context, bank, account), 'IBAN'),
  },
};

yearRead('inquiry/info', null, ({ language }) => ({
  info: inquiryNames.map((name, place) => {
    const { title, token } = inquiries[name];
    // The id is the place in `inquiryNames`, counted from 1. A name put in between would shift the
    // ids of all that follow.
    return { id: place + 1, text: textOf(language, title), token };
  }),
  banks: iranianBanks.map((one) => ({ key: one.code, text: bankName(one, language) })),
}));

/** An inquiry that was carried out costs its price, whether it found something or not. */
function inquire(context: YearContext, name: InquiryName, body: Record<string, string>) {
  const { db, business, language } = context;
  const { title, token, ask } = inquiries[name];
  const text = (key: Message) => textOf(language, key);
  // Only this inquiry's own fields are read. A reader that throws ends the call here, before the
  // credit is touched.
  const asked = Object.fromEntries(inquiryFields[name].map((field) => [field, readers[field](body[field])]));
  // A credit equal to the price is enough: 2 tokens buy an inquiry for 2 and leave 0.
  if (business.tokenCredit < token) throw new Declined('Not-Enough-Tokens');
  const found = ask(context, asked as Asked);
  // Spending and logging stand or fall together, so no tokens go without an entry in the log. The
  // question was asked before, so an error in it costs nothing.
  db.transaction(() => {
    spendTokens(db, token);
    // The log has the inquiry's title alone: the numbers that were asked about stand nowhere.
    context.log(ActionType.Inquiry, 0, text(title));
  });
  if (typeof found === 'string') return { result: 1, matched: false, matchError: text(found) };
  // Facts without a value are left out, such as a company's missing economic code, so no empty
  // rows are shown. The source is added to whatever was found.
  const facts = Object.entries({ ...found, 'Inquiry-Source': text('Test-Registry') }).filter(([, value]) => value);
  const data = facts.map(([label, value]) => ({ key: text(madeText(label)), value, copy: copied.includes(label) }));
  return { result: 1, matched: true, data };
}

for (const name of inquiryNames) {
  const body = Type.Object(Object.fromEntries(inquiryFields[name].map((field) => [field, line(100)])));
  const handler = (context: YearContext, sent: Record<string, string>) => {
    try {
      return inquire(context, name, sent);
    } catch (error) {
      // Only a declined question becomes an answer with a message; any other error goes on to the
      // caller.
      if (!(error instanceof Declined)) throw error;
      return { result: 0, message: wordsOf(context, error) };
    }
  };
  // The right depends on the name: a member with the identity right alone is refused at
  // `inquiry/iban`.
  yearAction(`inquiry/${name}`, inquiryRight(name), body, handler, inClosedYear);
}
