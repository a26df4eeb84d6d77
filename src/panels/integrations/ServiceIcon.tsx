import { drawIcon, ProviderIcon, type IconName } from '../../kit/icons/index.ts'
import { Markup } from '../../kit/ui/index.ts'
import { createSanitizer } from '../../lib/markup.ts'
import type { Integration } from './catalogue.ts'

const words = (list: string) => list.split(/\s+/)

/** Allows only shapes: no text, links or styles, and nothing that could load or run code. */
const cleanDrawing = createSanitizer({
  tags: words('svg g path circle ellipse line polygon polyline rect'),
  attributes: words(
    `clip-rule cx cy d fill fill-opacity fill-rule height opacity points r rx ry stroke
     stroke-linecap stroke-linejoin stroke-opacity stroke-width transform viewbox width x x1 x2 xmlns
     y y1 y2`,
  ),
  styles: [],
  dropped: words('foreignobject script style text title'),
})

/** The service's own icon, or one for its category. */
export function ServiceIcon({ integration }: { integration: Integration }) {
  const { key, category, icon_svg: drawing } = integration
  return (
    <span className="qv-integration-icon" aria-hidden="true">
      <Markup as="span" html={drawing} clean={cleanDrawing}>
        {BY_CATEGORY[category] ? drawIcon(BY_CATEGORY[category]) : <ProviderIcon provider={key} />}
      </Markup>
    </span>
  )
}

const BY_CATEGORY: Record<string, IconName> = {
  email: 'mail',
  calendars: 'calendar',
  finance: 'money',
  marketing: 'mail',
}
