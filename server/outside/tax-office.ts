import type { BusinessInfo } from '../store/book';

/** Stands in for the tax office, which knows of a taxpayer what the business itself has told. */
export function taxpayerOf(business: BusinessInfo) {
  return {
    companyNameField: business.legalName || business.name,
    moadyName: business.legalName || business.name,
    oldEconomicNoField: business.economicCode,
    newEconomicNoField: business.economicCode,
    nationalCodeField: business.nationalCode,
    registrationNoField: business.registrationNumber,
    postalCodeField: business.postalCode,
    telNoField: business.phone,
    faxNoField: business.fax,
    address: business.address,
  };
}
