/*
 * Holds the source of a child process that takes the library's path as its argument and one
 * workbook as a message, and answers once with the sheet or the key of a fault. It unzips the
 * file, completes missing cell places, turns cells that would be misread into texts, and zips it
 * again for the library. The rows that come back are joined with what the markup tells of merged,
 * hidden and crossed-out cells. Places must be completed first, because the later steps find cells
 * by them. The currency patterns and both limits are written into the source when the module
 * loads.
 */
import { moneys } from '../../common/localization/currency-name';

/** What a sheet may hold; the text of "Sheet-Too-Long" names the rows. */
const maxRows = 20_000;
/**
 * The cells are counted by the lengths of the rows, so empty ones within a row count too. The
 * process compares both limits after the library has made the rows, and the rows come first:
 * 20,001 rows give "Sheet-Too-Long" however few cells they have. A value equal to its limit
 * passes: 20,000 rows of 50 cells make exactly 1,000,000 and are read, while 51 cells each make
 * 1,020,000 and give "File-Is-Too-Large". A sheet that breaks a limit is answered with the key
 * alone, without its rows.
 */
const maxCells = 1_000_000;

/**
 * The process that reads a workbook: its sheet that was open when it was saved. One value in a sheet's last cell stands
 * for billions of empty ones, and the library makes them all, so the process may die of it. As a text, it needs no file
 * beside the sources or the joined server.
 *
 * The library takes a formula that has failed or was never calculated for an empty cell, 10% for 0.1, and leaves out
 * the zeros and words that a cell's format writes beside its number. These are made texts before it reads them, as they are shown. Of merged cells it reads the first alone.
 */
export const reader = String.raw`
  const library = process.argv[1];
  const { readSheet } = require(library);
  const { unzipSync, zipSync } = require('node:module').createRequire(library)('fflate');

  const names = (words, text) => words.some((word) => word.test(text));
  const moneys = [${moneys}];

  // How a number's format shows it where it says more than the number: as a percentage, as a code such as "PN-007", or
  // with words that may make another amount of it, as "tomans", "thousand" and "packs".
  const showing = (format) => {
    const [, double, single] = /formatCode=(?:"([^"]*)"|'([^']*)')/.exec(format) ?? [];
    const [code] = Buffer.from(double ?? single ?? '', 'latin1').toString().replaceAll('&quot;', '"').split(';');
    // A gap as wide as a sign, or one that fills the cell, shows no sign.
    const literal = /"([^"]*)"|\\(.)|[_*].|\[\$([^\]-]*)[^\]]*\]|\[[^\]]*\]|([$€£])/g;
    const bare = code.replace(literal, '').replace(/general/i, '');
    if (bare.includes('%')) return asPercent;
    // Letters stand for the parts of a date.
    if (/[a-z]/i.test(bare)) return null;
    const words = [...code.matchAll(literal)].map((parts) => parts.slice(1).join('')).join('').trim();
    const hasLetters = /\p{L}/u.test(words);
    if (/^00+$/.test(bare) || (bare === '0' && hasLetters)) {
      return (value) => code.replace(literal, '$1$2$3$4').replace(bare, certain(value).padStart(bare.length, '0'));
    }
    // A comma at the end leaves the thousands out that the word says.
    const isWhole = !/[0#?],+(?![0#?,])/.test(bare);
    return (names(moneys, words) || (isWhole && (hasLetters || /[%٪]/.test(words)))) && ((value) => certain(value) + ' ' + words);
  };
  // Nobody can tell whether a typed 2.125 is two thousand; a number is told from it by one more decimal.
  const certain = (value) => String(Number(value)).replace(/^-?[1-9]\d{0,2}\.\d{3}$/, '$&0');
  const asPercent = (value) => Number((value * 100).toPrecision(12)) + '%';

  const cellStyles = (xml) => (xml.split('cellXfs')[1] ?? '').match(/<(?:\w+:)?xf\s[^>]*/g) ?? [];
  const placeIn = (attribute, tag) => Number(new RegExp('\\s' + attribute + '="(\\d+)"').exec(tag)?.[1] ?? 0);

  // The same by the place of the style that a cell names.
  const stylesThatTell = (xml) => {
    const formats = xml.match(/<(?:\w+:)?numFmt\s[^>]*>/g) ?? [];
    const idOf = (tag) => Number(/numFmtId="(\d+)"/.exec(tag)?.[1]);
    // The lowest are known to each program, and their currency is that of the machine.
    const own = formats.filter((format) => idOf(format) >= 50).map((format) => [idOf(format), showing(format)]);
    const known = new Map([[9, asPercent], [10, asPercent], ...own]);
    return new Map(cellStyles(xml).map((style, place) => [String(place), known.get(idOf(style))]).filter(([, show]) => show));
  };

  // The text for which a cell stands that the library would misread.
  const shownText = (attributes, content, styles) => {
    const [, type] = /\st="(\w+)"/.exec(attributes) ?? [];
    const [, value] = /<(?:\w+:)?v>([^<]+)/.exec(content) ?? [];
    if (type === 'e') return value || '#N/A';
    if (type && type !== 'n') return '';
    if (!value) return /<(?:\w+:)?f\b/.test(content) ? '#CALC!' : '';
    const show = styles.get(/\ss="(\d+)"/.exec(attributes)?.[1]);
    return show ? Buffer.from(show(value)).toString('latin1') : '';
  };
  // Most sheets hold nothing of the kind, and large ones would take seconds.
  const isPlain = (xml, styles) => styles.size === 0 && !/\st="e"|<(?:\w+:)?f\b/.test(xml);
  const withTexts = (xml, styles) =>
    xml.replace(/<((?:\w+:)?)c(\s[^>]*[^/>])>([^]*?)<\/\1c>/g, (cell, prefix, attributes, content) => {
      const text = shownText(attributes, content, styles);
      const [tag, inner] = [prefix + 'c', prefix + 'v'];
      return text ? '<' + tag + attributes.replace(/\st="\w+"/, '') + ' t="str"><' + inner + '>' + text + '</' + inner + '></' + tag + '>' : cell;
    });

  // Small programs leave out where a cell stands, which the library must know: behind the one before it.
  const lettersOf = (place) => (place < 26 ? '' : lettersOf(Math.floor(place / 26) - 1)) + String.fromCharCode(65 + (place % 26));
  const withPlaces = (xml) => {
    if (!/<(?:\w+:)?c(?=[\s/>])(?![^>]*\sr=)/.test(xml)) return xml;
    let [row, place] = [0, -1];
    return xml.replace(/<((?:\w+:)?)(row|c)(?=[\s/>])([^>]*)/g, (tag, prefix, name, attributes) => {
      const [, letters, number] = /\sr="([A-Z]*)(\d+)"/.exec(attributes) ?? [];
      if (name === 'row') [row, place] = [Number(number ?? row + 1), -1];
      else place = letters ? placeOf(letters) : place + 1;
      return name === 'row' || letters ? tag : '<' + prefix + 'c r="' + lettersOf(place) + row + '"' + attributes;
    });
  };

  const placeOf = (letters) => [...letters].reduce((place, letter) => place * 26 + letter.charCodeAt(0) - 64, 0) - 1;
  const mergedIn = (xml) =>
    [...xml.matchAll(/<(?:\w+:)?mergeCell\s[^>]*ref="([A-Z]+)(\d+):([A-Z]+)(\d+)"/g)].map(([, from, first, to, last]) => (
      { column: placeOf(from), lastColumn: placeOf(to), row: Number(first), lastRow: Number(last) }
    ));

  // Cells that are merged over several rows stand beside each of them. A text holds for all; but a number may
  // be each row's or that of all together, so it is marked, and a text in quotes. Rows without anything of their own, as below tall titles, stay
  // empty.
  const isFigure = (value) => /^\s*[1-9۱-۹][\d۰-۹.,٬٫]*\s*\D*$/.test(value);
  const spreadMerged = (rows, merged) => {
    const filled = rows.map((row) => row.some((cell) => cell !== null));
    for (const { column, row, lastRow } of merged) {
      const value = rows[row - 1]?.[column] ?? null;
      const isNumber = typeof value === 'number' || isFigure(value);
      for (let place = row; value !== null && place < lastRow && place < rows.length; place++)
        if (filled[place]) rows[place][column] = isNumber ? '#MERGED!' + JSON.stringify(value) : value;
    }
    return rows;
  };

  // The numbers of the rows that a filter or somebody has hidden.
  const hiddenIn = (xml) => {
    const rows = xml.match(/<(?:\w+:)?row\s[^>]*\shidden="(?:1|true)"[^>]*>/g) ?? [];
    return rows.map((row) => Number(/\sr="(\d+)"/.exec(row)?.[1]));
  };

  // The numbers of the rows that somebody has crossed out, all that is in them.
  const struckIn = (xml, styles) => {
    const fonts = styles.match(/<(?:\w+:)?font(?:\s[^>]*)?(?:\/>|>[^]*?<\/(?:\w+:)?font>)/g) ?? [];
    const isStruck = (font) => /<(?:\w+:)?strike(?!\s+val="(?:0|false)")/.test(font ?? '');
    const struck = cellStyles(styles).map((style) => isStruck(fonts[placeIn('fontId', style)]));
    if (!struck.includes(true)) return [];
    const rows = xml.match(/<(?:\w+:)?row\s[^>]*[^/>]>[^]*?<\/(?:\w+:)?row>/g) ?? [];
    const cellsOf = (row) => row.match(/<(?:\w+:)?c\s[^>]*[^/>]>/g) ?? [];
    const isCrossedOut = (cells) => cells.length > 0 && cells.every((cell) => struck[placeIn('s', cell)]);
    return rows.filter((row) => isCrossedOut(cellsOf(row))).map((row) => placeIn('r', row));
  };

  // The places of the columns that somebody has hidden.
  const hiddenColumnsIn = (xml, width) => {
    const columns = xml.match(/<(?:\w+:)?col\s[^>]*\shidden="(?:1|true)"[^>]*>/g) ?? [];
    const edges = columns.map((column) => ['min', 'max'].map((edge) => Number(column.split(edge + '="')[1]?.split('"')[0]) - 1));
    return [...Array(width).keys()].filter((place) => edges.some(([first, last]) => place >= first && place <= last));
  };

  const read = async (file) => {
    const files = unzipSync(file, { filter: ({ name }) => /\.(xml|rels)$/.test(name) });
    // The markup is plain ASCII, and the letters of texts pass through as the bytes that they are.
    const xmlOf = (name) => Buffer.from(files[name] ?? []).toString('latin1');
    const styles = stylesThatTell(xmlOf('xl/styles.xml'));
    for (const name of Object.keys(files).filter((name) => /^xl\/worksheets\/[^/]*\.xml$/.test(name))) {
      const own = xmlOf(name);
      const xml = withPlaces(own);
      const told = isPlain(xml, styles) ? xml : withTexts(xml, styles);
      if (told !== own) files[name] = Buffer.from(told, 'latin1');
    }
    const tabs = xmlOf('xl/workbook.xml');
    const [, open = 0] = /\sactiveTab="(\d+)"/.exec(tabs) ?? [];
    // Some programs name no open sheet, although the first one is hidden.
    const sheets = [...tabs.matchAll(/<(?:\w+:)?sheet\s[^>]*/g)].map(([tab]) => tab);
    const links = xmlOf('xl/_rels/workbook.xml.rels').match(/<[^>]+>/g) ?? [];
    const paths = sheets.map((tab) => {
      const [, id] = /:id="([^"]+)"/.exec(tab) ?? [];
      return /\sTarget="(?:\/xl\/)?([^"]+)"/.exec(links.find((link) => link.includes(' Id="' + id + '"')))?.[1];
    });
    // A chart may have a tab of its own, without rows.
    const visible = sheets.map((tab, place) => !/\sstate="\w*hidden"/i.test(tab) && !/^chartsheets/.test(paths[place]));
    const place = visible[open] ? Number(open) : Math.max(visible.indexOf(true), 0);
    const workbook = Buffer.from(zipSync(files, { level: 0 }));
    const xmlAt = (place) => xmlOf('xl/' + paths[place]);
    const rows = await readSheet(workbook, place + 1);
    const xml = xmlAt(place);
    const merged = mergedIn(xml);
    const wide = merged.filter(({ column, lastColumn }) => lastColumn > column);
    const hiddenColumns = hiddenColumnsIn(xml, rows[0]?.length ?? 0);
    const isLeftOut = (_, other) => other !== place && visible[other] && /<(?:\w+:)?(?:v|t)[\s>]/.test(xmlAt(other));
    const leftOut = sheets.filter(isLeftOut).length;
    return { rows: spreadMerged(rows, merged), hidden: [...hiddenIn(xml), ...struckIn(xml, xmlOf('xl/styles.xml'))], hiddenColumns, wide, leftOut };
  };

  const faultOf = ({ rows }) =>
    rows.length > ${maxRows} ? 'Sheet-Too-Long' : rows.reduce((sum, row) => sum + row.length, 0) > ${maxCells} && 'File-Is-Too-Large';
  process.once('message', async (file) => {
    const answer = await read(file).then((sheet) => faultOf(sheet) || sheet, () => 'Not-A-Spreadsheet');
    process.send(answer, () => process.disconnect());
  });`;
