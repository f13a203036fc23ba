/*
 * Registers the texts of `masterdata` as a side effect of being imported; it exports nothing.
 */
import { registerTexts } from '@common/localization/texts';
import { masterdata } from '@common/texts/masterdata';

registerTexts(masterdata);
