/*
 * Draws one page as an SVG whose view box is the page size, so objects keep their page coordinates
 * at whatever width it is displayed. The background is painted first and the objects follow in
 * array order, so later ones cover earlier ones.
 */
import { memo } from 'react'
import type { DesignPage } from '../document/records.ts'
import { ArtboardClip } from './ArtboardClip.tsx'
import { CreativeObject, getSvgGroupProps } from './CreativeObject.tsx'
import './card-art.css'

/** Renders a whole page of a design as a picture, which takes the available width. */
export const CreativeCardArt = memo(({ page }: { page: DesignPage }) => (
  <svg
    className="qv-creative-art"
    viewBox={`0 0 ${page.width} ${page.height}`}
    role="img"
    aria-label={`${page.title} preview`}
  >
    <ArtboardClip page={page}>
      <rect width={page.width} height={page.height} fill={page.background} />
      {page.elements.map((object) => (
        <g key={object.id} {...getSvgGroupProps(object)}>
          <CreativeObject object={object} />
        </g>
      ))}
    </ArtboardClip>
  </svg>
))
CreativeCardArt.displayName = 'CreativeCardArt'
