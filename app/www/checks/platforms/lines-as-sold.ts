import { readDeliveryHeroOrder } from './deliveryhero-order';
import { readFuudyOrder } from './fuudy-order';
import { readMigrosYemekOrder } from './migrosyemek-order';
import { OnlineOrder, OnlineOrderItem } from './online-order';
import { readReztoranOrder } from './reztoran-order';
import { readTrendyolOrder } from './trendyol-order';

const readers = {
  deliveryhero: readDeliveryHeroOrder,
  trendyol: readTrendyolOrder,
  fuudy: readFuudyOrder,
  migrosyemek: readMigrosYemekOrder,
  reztoran: readReztoranOrder,
};

const nowhere = { restId: '', remoteId: '', chainId: '', restName: '' };

/** The dishes with all that the guest chose: the lines of the server's check, which the order goes by, may say less. */
export function linesAsSold({ platform, raw, items }: OnlineOrder): readonly OnlineOrderItem[] {
  const sold = readers[platform]({ ...raw, adisyon: null }, nowhere).items;
  return sold.length ? sold : items;
}
