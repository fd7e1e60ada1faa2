/*
 * Builds made-up platform records and branches from a few arguments, filling the rest with fixed
 * values.
 */
import { PlatformRestaurant } from '../../checks/platforms/online-order';
import { OrderPlatform } from '../../checks/platforms/platforms';
import { Branch, BranchState } from './branches';

/**
 * Only the exact word 'OPEN' sets `isOpen`; the name serves as every id.
 */
export const sampleRest = (
  platform: OrderPlatform,
  name: string,
  availabilityState = 'OPEN',
): PlatformRestaurant => ({
  platform,
  name,
  id: name,
  remoteId: name,
  chainId: '',
  platformRestaurantId: name,
  isOpen: availabilityState === 'OPEN',
  availabilityState,
  closingMinutes: null,
  workingHours: null,
  raw: {},
});

/**
 * `state` goes on the branch alone; `rest` keeps the default 'OPEN'.
 */
export const sampleBranch = (
  name: string,
  state: BranchState = 'open',
  platform: OrderPlatform = 'deliveryhero',
): Branch => ({
  key: `${platform}:${name}`,
  name,
  state,
  until: '',
  target: null,
  rest: sampleRest(platform, name),
});
