import { isFields, textOf } from '../../../../lib/read.ts'
import { parseServiceTime } from '../../../../lib/time.ts'
import { resolveAssetUrl } from '../../../../lib/urls.ts'

export interface Route {
  origin: string
  destination: string
  /** For example "6.4 mi · drive · 5 min traffic delay". */
  summary: string
  minutes: string
  minutesWithoutTraffic: number | null
  leaveBy: Date | null
  warning: string
  /** URL of an image of the route. */
  map: string
  /** URL of the interactive map. Empty if there is none, or if its provider isn't allowed. */
  interactiveMap: string
}

/** Reads the route that the service has attached to an answer. */
export function readRoute(value: unknown): Route | null {
  if (!isFields(value)) return null
  const mode = textOf(value['mode'])
  const delay = Math.max(0, Number(value['traffic_delay_minutes']) || 0)
  const free = Number(value['duration_no_traffic_minutes'])
  const distance = textOf(value['distance_miles'])
  return {
    origin: textOf(value['origin_label']),
    destination: textOf(value['destination_label']),
    summary: [`${distance} mi`, mode.toLowerCase(), delay > 0 && `${delay} min traffic delay`]
      .filter(Boolean)
      .join(' · '),
    minutes: textOf(value['duration_minutes']),
    minutesWithoutTraffic: mode === 'DRIVE' && free > 0 ? free : null,
    leaveBy: parseServiceTime(value['leave_by']),
    warning: textOf(value['warning']),
    map: resolveAssetUrl(textOf(value['map_url'])),
    interactiveMap: isMapEmbed(value['embed_url']) ? value['embed_url'] : '',
  }
}

/** Only the map provider configured for this deployment may be embedded. */
export function isMapEmbed(
  address: unknown,
  service = import.meta.env['VITE_MAP_EMBED'] as string | undefined,
): address is string {
  if (typeof address !== 'string' || !service) return false
  try {
    const allowed = new URL(service)
    const { origin, pathname } = new URL(address)
    const folder = allowed.pathname.replace(/\/*$/, '/')
    return origin === allowed.origin && `${pathname}/`.startsWith(folder)
  } catch {
    return false
  }
}
