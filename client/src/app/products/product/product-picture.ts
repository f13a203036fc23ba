import { ProductType } from '@common/enums';
import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import type { Product } from '@core/models/product';

/** The address of a product's picture; one that was just chosen is its own address. */
export function productPicture(
  { imageKey, productType }: Partial<Pick<Product, 'imageKey' | 'productType'>>,
  business: Business | null,
): string {
  if (imageKey?.startsWith('data:')) return imageKey;
  const kind = productType === ProductType.Product ? 'product' : 'service';
  const picture = business && imageKey ? `${business.key}/product/${imageKey}` : `other/${kind}.jpg`;
  return `${HttpService.apiUrl}bdata/${picture}`;
}
