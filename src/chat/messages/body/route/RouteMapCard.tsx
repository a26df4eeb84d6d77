/*
 * Draws a route card from a value of unknown shape, which readTravelRoute turns into a Route or
 * null. The only state is whether the dialog is open: the map image and the button below the facts
 * both set it through one handler, and the dialog's onClose resets it.
 */
import { useState } from 'react'
import { Button } from '../../../../kit/ui/index.ts'
import { formatDateTime } from '../../../../lib/time.ts'
import { readTravelRoute } from './route.ts'
import { RouteMapDialog } from './RouteMapDialog.tsx'
import './route.css'

/** A route that the assistant has found, with its map. */
export function RouteMapCard({ route: value }: { route: unknown }) {
  const [isOpen, setOpen] = useState(false)
  const route = readTravelRoute(value)
  // This return has to stay below useState, because React needs the same hooks to run on each
  // render.
  if (!route) return null
  // minutesWithoutTraffic is either null or above 0, so testing it with && in the markup can't
  // print a stray 0.
  const { origin, destination, interactiveMapUrl, minutesWithoutTraffic, leaveBy, warning } = route
  // The map image is only marked aria-disabled, which doesn't stop clicks, so the handler checks
  // the URL itself. With an empty interactiveMapUrl it sets false and the dialog stays closed.
  const openInteractiveMapIfAvailable = () => setOpen(interactiveMapUrl !== '')
  return (
    <section className="qv-route qv-shape-container" aria-label="Route">
      {route.mapImageUrl && (
        <button
          type="button"
          className="qv-route-map"
          data-qv-shape-preserve=""
          aria-label={interactiveMapUrl ? 'Open interactive route map' : 'Route map'}
          aria-disabled={!interactiveMapUrl}
          onClick={openInteractiveMapIfAvailable}
        >
          <img
            src={route.mapImageUrl}
            alt={`Route map from ${origin} to ${destination}`}
            loading="lazy"
            referrerPolicy="same-origin"
          />
        </button>
      )}
      <div className="qv-route-facts">
        <div className="qv-route-way">
          <b>{`${origin} → ${destination}`}</b>
          <span>{route.summary}</span>
        </div>
        <div className="qv-route-time">
          <b>{route.minutes} min</b>
          {minutesWithoutTraffic && <span>{minutesWithoutTraffic} min without traffic</span>}
        </div>
      </div>
      {leaveBy && <p>Leave by {formatDateTime(leaveBy)}</p>}
      {warning && <p className="qv-route-warning">{warning}</p>}
      {interactiveMapUrl && (
        <Button tone="quiet" size="small" icon="pin" onClick={openInteractiveMapIfAvailable}>
          Open interactive map
        </Button>
      )}
      {isOpen && <RouteMapDialog route={route} onClose={() => setOpen(false)} />}
    </section>
  )
}
