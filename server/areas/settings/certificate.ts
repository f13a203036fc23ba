import { generateKeyPair } from 'node:crypto';
import { promisify } from 'node:util';
import { yearAction } from '../../http/calls';

/**
 * Answers the request for a certificate. Its private key is kept, enciphered and outside the business's file, until the
 * next one is made.
 */
yearAction(
  'taxCollect/generateCsr',
  'admin',
  async ({ accounts, api, business }, { name, englishName, nationalCode, email }) => {
    const { asn1, md, pki } = (await import('node-forge')).default;
    const { publicKey, privateKey } = await promisify(generateKeyPair)('rsa', { modulusLength: 2048 });
    const request = pki.createCertificationRequest();
    request.publicKey = pki.publicKeyFromPem(publicKey.export({ type: 'spki', format: 'pem' }) as string);
    // The package's own types mix up the kind of a text with the class of a tag.
    const as = (type: number) => ({ valueTagClass: type });
    request.setSubject([
      { name: 'countryName', value: 'IR' },
      { name: 'organizationName', value: 'Non-Governmental' },
      { name: 'organizationalUnitName', value: name, ...as(asn1.Type.UTF8) },
      { name: 'commonName', value: `${englishName} [Stamp]`, ...as(asn1.Type.UTF8) },
      { name: 'serialNumber', value: nationalCode },
      { name: 'emailAddress', value: email, ...as(asn1.Type.IA5STRING) },
    ]);
    request.sign(
      pki.privateKeyFromPem(privateKey.export({ type: 'pkcs1', format: 'pem' }) as string),
      md.sha256.create(),
    );
    const passphrase = api.secretFor(`tax key ${business.key}`);
    const locked = privateKey.export({ type: 'pkcs8', format: 'pem', cipher: 'aes-256-cbc', passphrase });
    return () => {
      accounts.run('INSERT OR REPLACE INTO taxKey VALUES (?, ?)', business.key, locked as string);
      return pki.certificationRequestToPem(request);
    };
  },
  { inClosedYear: true },
);
