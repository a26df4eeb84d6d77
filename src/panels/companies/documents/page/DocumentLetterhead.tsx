import type { CSSProperties } from 'react'
import type { LetterheadDetails } from '../records.ts'
import {
  BRAND_LINES,
  CONTACT_LINES,
  DESIGN_DEFAULTS,
  headerTextColor,
  type HeaderLine,
} from './design.ts'
import type { Align, Design } from './readDesign.ts'
import { readLetterheadSettings } from './letterheadSettings.ts'

interface BrandHeaderProps {
  design: Design
  company?: LetterheadDetails | undefined
  fallbackName?: string | undefined
}

const FLEX = { left: 'flex-start', center: 'center', right: 'flex-end' } as const

/** The letterhead of a document, with the company's logo and contact details. */
export function DocumentLetterhead({ design, company, fallbackName }: BrandHeaderProps) {
  const { logo, logo_width = DESIGN_DEFAULTS.logo_width, accent } = design
  const { align, layout, gap, textGap, showLogo, logoAlign, divider, getLine } =
    readLetterheadSettings(design)
  const color = headerTextColor(design)

  const renderHeaderLines = (names: readonly HeaderLine[], groupAlign: Align) => {
    const lines = names.flatMap((name) => {
      const { isShown, customText, size, align: lineAlign } = getLine(name)
      const text =
        customText || company?.[name] || (name === 'name' ? fallbackName || 'Your Company' : '')
      if (!isShown || !text) return []
      const style: CSSProperties = { fontSize: `${size}pt`, textAlign: lineAlign ?? groupAlign }
      return [
        <div key={name} data-header-field={name} style={style}>
          {text}
        </div>,
      ]
    })
    return (
      lines.length > 0 && (
        <div key={names[0]} className="qv-letterhead-lines" style={{ color, gap: textGap }}>
          {lines}
        </div>
      )
    )
  }
  const contactAlign = layout === 'split' && align === 'left' ? 'right' : align
  const brand = renderHeaderLines(BRAND_LINES, align)
  const contact = renderHeaderLines(CONTACT_LINES, contactAlign)
  const picture = showLogo && logo && (
    <div
      className="qv-letterhead-logo"
      data-header-logo=""
      style={{
        justifyContent: FLEX[logoAlign ?? align],
        ...(layout === 'stacked' ? { width: '100%' } : logoAlign && { flex: '0 0 33.3%' }),
      }}
    >
      <img src={logo.data_uri} alt="Company logo" style={{ width: logo_width }} />
    </div>
  )
  return (
    <>
      <div
        className="qv-letterhead"
        data-header-layout={layout}
        style={getLetterheadStyle(layout, gap, align)}
      >
        {layout === 'split' ? (
          <>
            <div className="qv-letterhead-brand" style={{ gap }}>
              {picture}
              {brand}
            </div>
            {contact}
          </>
        ) : layout === 'stacked' ? (
          <>
            {picture}
            {brand}
            {contact}
          </>
        ) : (
          <>
            {layout === 'logo_left' && picture}
            <div className="qv-letterhead-details" style={{ gap: textGap }}>
              {brand}
              {contact}
            </div>
            {layout === 'logo_right' && picture}
          </>
        )}
      </div>
      {divider.isShown && (
        <div
          className="qv-letterhead-rule"
          data-header-divider=""
          style={{
            width: `${divider.width}%`,
            borderTop: `${divider.thickness}px solid ${accent ?? '#e5e7eb'}`,
            ...(divider.align !== 'left' && { marginInlineStart: 'auto' }),
            ...(divider.align === 'center' && { marginInlineEnd: 'auto' }),
          }}
        />
      )}
    </>
  )
}

function getLetterheadStyle(layout: string, gap: number, align: Align): CSSProperties {
  if (layout === 'stacked') return { gap, alignItems: FLEX[align] }
  if (layout === 'split') return { gap }
  // The logo is beside the details.
  return { gap, justifyContent: FLEX[align] }
}
