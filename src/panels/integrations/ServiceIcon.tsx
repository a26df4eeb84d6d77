import { renderIcon, ProviderIcon, type IconName } from '../../kit/icons/index.ts'
import { SanitizedHtml } from '../../kit/ui/index.ts'
import { createHtmlSanitizer } from '../../lib/markup.ts'
import type { Integration } from './catalogue.ts'

const splitWords = (text: string) => text.split(/\s+/)

/**
 * Sanitizes SVG icons. Allows only shapes: no text, links or styles, and nothing that could load or
 * run code.
 */
const sanitizeIcon = createHtmlSanitizer({
  tags: splitWords('svg g path circle ellipse line polygon polyline rect'),
  attributes: splitWords(
    `clip-rule cx cy d fill fill-opacity fill-rule height opacity points r rx ry stroke
     stroke-linecap stroke-linejoin stroke-opacity stroke-width transform viewbox width x x1 x2 xmlns
     y y1 y2`,
  ),
  styles: [],
  tagsRemovedWithContent: splitWords('foreignobject script style text title'),
})

/** Shows the icon of an external service or, if it has none, the icon of its category. */
export function ServiceIcon({ integration }: { integration: Integration }) {
  const { key, category, icon_svg: iconSvg } = integration
  return (
    <span className="qv-integration-icon" aria-hidden="true">
      <SanitizedHtml as="span" html={iconSvg} sanitize={sanitizeIcon}>
        {CATEGORY_ICONS[category] ? (
          renderIcon(CATEGORY_ICONS[category])
        ) : (
          <ProviderIcon provider={key} />
        )}
      </SanitizedHtml>
    </span>
  )
}

const CATEGORY_ICONS: Record<string, IconName> = {
  email: 'mail',
  calendars: 'calendar',
  finance: 'money',
  marketing: 'mail',
}
