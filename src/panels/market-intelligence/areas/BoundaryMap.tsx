/*
 * Draws a ZIP boundary as an SVG path over map tiles, with buttons for zooming. The zoom is either
 * the user's choice or calculated from the boundary, and it determines both the tiles and the
 * path. If tiles can't be loaded, the outline remains and the caption says so.
 */
import { useId, useState } from 'react'
import { Minus, Plus } from 'lucide-react'
import { Button, IconButton, NewTabLink, Toolbar } from '../../../kit/ui/index.ts'
import { getMapTileUrl } from '../hosts.ts'
import {
  getZoomToFitBoundary,
  MAP_HEIGHT,
  getMapView,
  MAX_ZOOM,
  MIN_ZOOM,
  TILE_SIZE,
  MAP_WIDTH,
  type Boundary,
} from './boundary.ts'

/** Map with the outline of a ZIP area. */
export function BoundaryMap({ boundary, zip }: { boundary: Boundary; zip: string }) {
  /** Null until the user zooms. The whole area is then visible. */
  const [selectedZoom, setSelectedZoom] = useState<number | null>(null)
  // A single failed tile hides the whole base map, and it stays hidden until the component is
  // mounted again.
  const [hasTiles, setHasTiles] = useState(true)
  // Ids are shared by the whole page, and several expanded areas can show a map at once. A fixed
  // id could make one map use the clip path of another.
  const clipId = useId()
  // The first click on a zoom button starts from the fitted zoom: if 11 fits, zooming in selects
  // 12. Setting the selection back to null restores the fit.
  const zoom = selectedZoom ?? getZoomToFitBoundary(boundary)
  // Tiles and path must come from the same call, because they only line up when calculated for the
  // same zoom.
  const { tiles, path } = getMapView(boundary, zoom)
  return (
    <figure className="qv-market-boundary">
      <Toolbar>
        <IconButton
          icon={<Minus />}
          label="Zoom out map"
          disabled={zoom <= MIN_ZOOM}
          onClick={() => setSelectedZoom(zoom - 1)}
        />
        <IconButton
          icon={<Plus />}
          label="Zoom in map"
          disabled={zoom >= MAX_ZOOM}
          onClick={() => setSelectedZoom(zoom + 1)}
        />
        <Button tone="quiet" size="small" onClick={() => setSelectedZoom(null)}>
          Fit ZIP
        </Button>
        <small>ZIP {zip}</small>
      </Toolbar>
      <svg
        viewBox={`0 0 ${MAP_WIDTH} ${MAP_HEIGHT}`}
        role="img"
        aria-label={`Census ZIP area ${zip} boundary map`}
      >
        <clipPath id={clipId}>
          <rect width={MAP_WIDTH} height={MAP_HEIGHT} />
        </clipPath>
        <g clipPath={`url(#${clipId})`}>
          {hasTiles &&
            tiles.map(({ column, row, x, y }) => (
              <image
                key={`${zoom} ${column} ${row}`}
                href={getMapTileUrl(zoom, column, row)}
                x={x}
                y={y}
                width={TILE_SIZE}
                height={TILE_SIZE}
                onError={() => setHasTiles(false)}
              />
            ))}
          <path d={path} fillRule="evenodd" />
        </g>
      </svg>
      <figcaption>
        <NewTabLink href="https://www.openstreetmap.org/copyright">
          © OpenStreetMap contributors
        </NewTabLink>
        {' · '}
        {boundary.source}. {!hasTiles && 'Base map tiles unavailable; boundary shown. '}
        {boundary.limits}
      </figcaption>
    </figure>
  )
}
