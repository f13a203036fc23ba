import { businessRead, openRead, type OpenContext } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { notFound } from '../../http/refusal';
import { bankPicture, defaultPicture, smallPicture } from '../../pictures/drawn';
import { findPicture } from '../../pictures/stored';

/** Pictures are answered with the type that their content has, whatever the address ends with. */
function drawing({ reply }: OpenContext, content: Buffer | undefined): FileAnswer {
  if (!content) throw notFound('Page-Not-Found');
  reply.header('Cache-Control', 'public, max-age=86400');
  return new FileAnswer(content, 'image/svg+xml');
}
openRead('bdata/other/:name', null, (context) =>
  drawing(context, defaultPicture(context.params['name'].replace(/\.jpg$/, ''))),
);
openRead('bdata/other/:name/16', null, (context) => drawing(context, smallPicture(context.params['name'])));
openRead('bdata/banks/:name', null, (context) => drawing(context, bankPicture(context.params['name'])));

function stored({ reply }: OpenContext, content: Buffer | undefined): FileAnswer {
  if (!content) throw notFound('Page-Not-Found');
  // Browsers may keep a picture for ever: a changed one has another key.
  reply.header('Cache-Control', 'private, max-age=31536000, immutable');
  return new FileAnswer(content, 'image/jpeg');
}

businessRead('bdata/:business/contact/:key', null, (context) =>
  stored(context, findPicture(context.db, context.params['key'])),
);
/**
 * Customers see the pictures of products on invoices and price lists that are shared with them, so the key is enough.
 */
openRead('bdata/:business/product/:key', null, (context) => {
  const db = context.businesses.open(context.params['business']);
  const { key } = context.params;
  const isProduct = db?.get('SELECT 1 FROM product WHERE imageKey = ?', key);
  return stored(context, isProduct ? findPicture(db!, key) : undefined);
});
