import { isObjectWithFields, toTextOrEmpty } from '../../../../lib/read.ts'
import { parseTimeFromService } from '../../../../lib/time.ts'
import { resolveAssetUrl } from '../../../../lib/urls.ts'

export interface Route {
  origin: string
  destination: string
  /** Summary of the route, for example "6.4 mi · drive · 5 min traffic delay". */
  summary: string
  minutes: string
  minutesWithoutTraffic: number | null
  leaveBy: Date | null
  warning: string
  /** URL of an image of the route. */
  mapImageUrl: string
  /** URL of the interactive map. Empty if there is none, or if its provider isn't allowed. */
  interactiveMapUrl: string
}

/** Reads the route that the service has attached to an answer. */
export function readTravelRoute(value: unknown): Route | null {
  if (!isObjectWithFields(value)) return null
  const mode = toTextOrEmpty(value['mode'])
  const delay = Math.max(0, Number(value['traffic_delay_minutes']) || 0)
  const freeMinutes = Number(value['duration_no_traffic_minutes'])
  const distance = toTextOrEmpty(value['distance_miles'])
  return {
    origin: toTextOrEmpty(value['origin_label']),
    destination: toTextOrEmpty(value['destination_label']),
    summary: [`${distance} mi`, mode.toLowerCase(), delay > 0 && `${delay} min traffic delay`]
      .filter(Boolean)
      .join(' · '),
    minutes: toTextOrEmpty(value['duration_minutes']),
    minutesWithoutTraffic: mode === 'DRIVE' && freeMinutes > 0 ? freeMinutes : null,
    leaveBy: parseTimeFromService(value['leave_by']),
    warning: toTextOrEmpty(value['warning']),
    mapImageUrl: resolveAssetUrl(toTextOrEmpty(value['map_url'])),
    interactiveMapUrl: isAllowedMapUrl(value['embed_url']) ? value['embed_url'] : '',
  }
}

/**
 * Whether a URL belongs to the map provider that is configured for this deployment. No other maps
 * may be embedded.
 */
export function isAllowedMapUrl(
  address: unknown,
  mapServiceUrl = import.meta.env['VITE_MAP_EMBED'] as string | undefined,
): address is string {
  if (typeof address !== 'string' || !mapServiceUrl) return false
  try {
    const allowed = new URL(mapServiceUrl)
    const { origin, pathname } = new URL(address)
    const folder = allowed.pathname.replace(/\/*$/, '/')
    return origin === allowed.origin && `${pathname}/`.startsWith(folder)
  } catch {
    return false
  }
}
