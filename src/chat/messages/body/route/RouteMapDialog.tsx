/*
 * Shows a route's interactive map in an iframe inside a modal dialog. The URL is loaded as it is,
 * so the route should come from readTravelRoute, which leaves it empty unless isAllowedMapUrl
 * accepts it.
 */
import { ModalDialog } from '../../../../kit/ui/index.ts'
import type { Route } from './route.ts'

interface RouteMapDialogProps {
  route: Route
  onClose: () => void
}

export function RouteMapDialog({ route, onClose }: RouteMapDialogProps) {
  const { origin, destination, interactiveMapUrl } = route
  return (
    <ModalDialog
      aria-label="Interactive route map"
      aria-labelledby={undefined}
      className="qv-route-dialog"
      title={
        <>
          Interactive route <small>{`${origin} → ${destination}`}</small>
        </>
      }
      onClose={onClose}
    >
      <iframe
        title="Google Maps directions"
        src={interactiveMapUrl}
        loading="lazy"
        referrerPolicy="no-referrer-when-downgrade"
        allowFullScreen
      />
    </ModalDialog>
  )
}
