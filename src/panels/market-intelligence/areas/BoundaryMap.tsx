import { useId, useState } from 'react'
import { Minus, Plus } from 'lucide-react'
import { Button, IconButton, OutsideLink, Toolbar } from '../../../kit/ui/index.ts'
import { tileAddress } from '../hosts.ts'
import type { Boundary } from './areas.ts'
import { clampZoom, fittingZoom, HEIGHT, viewOf, WIDTH } from './boundary.ts'

/** Map with the outline of a ZIP area. */
export function BoundaryMap({ boundary, zip }: { boundary: Boundary; zip: string }) {
  const [closer, setCloser] = useState(0)
  const [hasTiles, setHasTiles] = useState(true)
  const clip = useId()
  const fit = fittingZoom(boundary)
  const zoom = clampZoom(fit + closer)
  const { tiles, path } = viewOf(boundary, zoom)
  return (
    <figure className="qv-market-boundary">
      <Toolbar>
        <IconButton
          icon={<Minus />}
          label="Zoom out map"
          disabled={zoom <= 1}
          onClick={() => setCloser(zoom - fit - 1)}
        />
        <IconButton
          icon={<Plus />}
          label="Zoom in map"
          disabled={zoom >= 18}
          onClick={() => setCloser(zoom - fit + 1)}
        />
        <Button tone="quiet" size="small" onClick={() => setCloser(0)}>
          Fit ZIP
        </Button>
        <small>ZIP {zip}</small>
      </Toolbar>
      <svg
        viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
        role="img"
        aria-label={`Census ZIP area ${zip} boundary map`}
      >
        <clipPath id={clip}>
          <rect width={WIDTH} height={HEIGHT} />
        </clipPath>
        <g clipPath={`url(#${clip})`}>
          {hasTiles &&
            tiles.map(({ column, row, x, y }) => (
              <image
                key={`${zoom} ${column} ${row}`}
                href={tileAddress(zoom, column, row)}
                x={x}
                y={y}
                width={256}
                height={256}
                onError={() => setHasTiles(false)}
              />
            ))}
          <path d={path} fillRule="evenodd" />
        </g>
      </svg>
      <figcaption>
        <OutsideLink href="https://www.openstreetmap.org/copyright">
          © OpenStreetMap contributors
        </OutsideLink>
        {' · '}
        {boundary.source}. {!hasTiles && 'Base map tiles unavailable; boundary shown. '}
        {boundary.limits}
      </figcaption>
    </figure>
  )
}
