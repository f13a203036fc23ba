import { cutAtWord } from '@common/cut-at-word';
import type { BarcodeLabelSetting } from '@common/print/barcode-label';
import type { Business } from '@core/models/business';

type Variant = 'barcodeSetting' | 'quantityBarcodeSetting';

export const longestHeading = 40;

/** The business's name as a heading has room for it, without a word that is cut. */
function headingOf({ legalName, name }: Business): string {
  const whole = [legalName, name].find((one) => one && one.length <= longestHeading);
  return whole ?? cutAtWord(legalName, longestHeading);
}

/**
 * The label settings of one screen, kept on the device under the variant's name. Heading and template are those of one
 * business, which the entry names; in another they begin anew.
 */
export class LabelSettings {
  readonly setting: BarcodeLabelSetting;
  showTemplate: boolean;

  constructor(
    readonly variant: Variant,
    private readonly business: Business,
  ) {
    const plain = variant === 'barcodeSetting';
    const { businessKey, ...stored } = readStored(variant);
    const isOther = !!businessKey && businessKey !== business.key;
    const ofBusiness = { heading: headingOf(business), template: 0 };
    // Earlier settings may hold a name that was cut in the middle of a word.
    if (stored.heading === business.legalName.slice(0, longestHeading)) delete stored.heading;
    this.setting = {
      ...ofBusiness,
      width: 50,
      height: 30,
      horizontalSpacing: 10,
      verticalSpacing: 10,
      drawName: true,
      drawCode: true,
      drawPrice: true,
      drawBorder: true,
      ...(plain ? { drawBarcode: true } : { drawQuantity: true, barcodeTemplate: '' }),
      paperKind: 'A4-Portrait',
      // Settings that were stored before there was a choice have printed Code 39.
      symbology: plain && Object.keys(stored).length > 0 ? 'Code 39' : 'Code 128B',
      ...stored,
      ...(isOther && ofBusiness),
    };
    this.showTemplate = this.setting.template !== 0;
  }

  /** Keeps the settings, and answers them as they are sent: the template only while its box is ticked. */
  forPrint(): BarcodeLabelSetting {
    localStorage.setItem(this.variant, JSON.stringify({ ...this.setting, businessKey: this.business.key }));
    return { ...this.setting, template: this.showTemplate ? this.setting.template : 0 };
  }
}

function readStored(key: string): Partial<BarcodeLabelSetting> & { businessKey?: string } {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}');
  } catch {
    return {}; // The stored text is no JSON.
  }
}
