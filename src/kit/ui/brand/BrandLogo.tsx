import { useId } from 'react'
import raster from './quorvin-mark.png?inline'

/** The product's logo. It keeps its shading and has the hue of the theme's accent color. */
export function BrandLogo({ className }: { className?: string }) {
  const filter = `qv-brand-${useId()}`
  return (
    <svg
      className={className}
      viewBox="0 0 428 487"
      width="32"
      height="36"
      role="img"
      aria-label="Quorvin AI"
      style={{ flexShrink: 0 }}
    >
      <filter id={filter} colorInterpolationFilters="sRGB">
        <feFlood floodColor="var(--qv-accent)" />
        <feComposite in2="SourceGraphic" operator="in" result="tint" />
        <feBlend in="SourceGraphic" in2="tint" mode="luminosity" />
      </filter>
      <image href={raster} width="428" height="487" filter={`url(#${filter})`} />
    </svg>
  )
}
