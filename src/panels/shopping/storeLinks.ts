import { isWebAddress } from '../../lib/urls.ts'

/**
 * Online stores in which an item can be searched for. The first one whose name is part of the
 * vendor's name is used, and the last one matches all vendors.
 */
const STORES = [
  { words: ['staples'], search: 'https://www.staples.com/search?query=' },
  { words: ['best buy', 'bestbuy'], search: 'https://www.bestbuy.com/site/searchpage.jsp?st=' },
  { words: ['walmart'], search: 'https://www.walmart.com/search?q=' },
  { words: [''], search: 'https://www.amazon.com/s?k=' },
]

const TRACKING = 'https://t.17track.net/en#nums='

export function storeSearchLink(title: string, vendor = ''): string {
  const name = vendor.toLowerCase()
  const store = STORES.find(({ words }) => words.some((word) => name.includes(word)))
  return `${store?.search}${encodeURIComponent(title)}`
}

interface Buyable {
  title: string
  vendor_preference?: string
  search_url?: string
  url?: string
}

/**
 * Returns the link for buying an item: its `search_url` or `url` if one of them is valid, or else a
 * search for its title in an online store.
 */
export const getProductOrSearchUrl = ({
  title,
  vendor_preference,
  search_url,
  url,
}: Buyable): string =>
  [search_url, url].find(isWebAddress) ?? storeSearchLink(title, vendor_preference)

export const parcelTrackingLink = (trackingNumber: string): string =>
  `${TRACKING}${encodeURIComponent(trackingNumber)}`
