/*
 * Builds the URLs of the map script, map tiles, map search and postal route pages. Each goes to
 * the host configured in its own environment variable, or through `shellAssetUrl` if that variable
 * is unset or empty.
 */
import { shellAssetUrl } from '../../lib/urls.ts'

const hosts = import.meta.env as Record<string, string | undefined>

/**
 * Returns the URL of `pathAndQuery` at an external host, or at our service if no host is
 * configured.
 */
const resolveHostUrl = (configuredHost: string | undefined, pathAndQuery: string) =>
  configuredHost
    ? `${configuredHost.replace(/\/$/, '')}${pathAndQuery}`
    : shellAssetUrl(pathAndQuery)

export const getMapScriptUrl = (apiKey: string): string =>
  resolveHostUrl(
    hosts['VITE_MAP_SCRIPT'],
    `/maps/api/js?key=${encodeURIComponent(apiKey)}&loading=async&v=quarterly&callback=qvNearbyMapsReady`,
  )

/**
 * Zoom 12, column 655 and row 1430 give `/12/655/1430.png` on a configured host, and
 * `/tiles/12/655/1430.png` without one.
 */
export const getMapTileUrl = (zoom: number, column: number, row: number): string =>
  resolveHostUrl(
    hosts['VITE_MAP_TILES'],
    `${hosts['VITE_MAP_TILES'] ? '' : '/tiles'}/${zoom}/${column}/${row}.png`,
  )

export const getMapSearchUrl = (place: string): string =>
  resolveHostUrl(hosts['VITE_MAP_SEARCH'], `/maps/search/?api=1&query=${encodeURIComponent(place)}`)

export const getPostalRoutesUrl = (): string =>
  resolveHostUrl(hosts['VITE_POSTAL_ROUTES'], '/eddm/select-routes.htm')
