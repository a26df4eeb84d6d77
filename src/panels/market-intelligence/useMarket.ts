import { createContext, use } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { Market } from './createMarket.ts'
import type { Slot } from './search/slot.ts'
import { currentSlot, type MarketState } from './state.ts'

export const MarketContext = createContext<Market | null>(null)

export function useMarketPanel(): Market {
  const market = use(MarketContext)
  if (!market) throw new Error('This belongs into the Market Intelligence panel.')
  return market
}

/** A part of the panel's state; only those who read it are drawn when it changes. */
export const useMarket = <Part>(read: (state: MarketState) => Part): Part =>
  useStore(useMarketPanel().store, read)

/** The same for the search area that is in use. */
export const useSlot = <Part>(read: (slot: Slot) => Part): Part =>
  useMarket((state) => read(currentSlot(state)))
