/*
 * Configures the sanitizer that SystemNotificationHtml hands to SanitizedHtml. The word lists name
 * the tags, attributes and style properties a notification may use, and the tags that go together
 * with their content. mapThemeColors is passed as the recoloring step, which swaps known fixed
 * colors for theme variables.
 */
import { createHtmlSanitizer } from '../../../../lib/markup.ts'
import { mapThemeColors } from './themeColors.ts'

/**
 * Any run of whitespace is one separator, so the lists below can wrap and be indented. Each list
 * must begin and end with a word, because " a b" would also yield an empty entry.
 */
const splitWords = (text: string) => text.split(/\s+/)

/**
 * Sanitizes a notification from the service. It may contain text, tables and small drawings in the
 * colors of the theme.
 */
export const sanitizeAssistantHtml = createHtmlSanitizer({
  tags: splitWords(
    `a b blockquote br circle code div ellipse em g h1 h2 h3 h4 hr i li line ol p path polyline pre
     rect span strong svg table tbody td tfoot th thead tr ul`,
  ),
  attributes: splitWords(
    `aria-label class role style title
     cx cy d fill height points r rx ry stroke stroke-linecap stroke-linejoin stroke-width viewbox
     width x x1 x2 xmlns y y1 y2`,
  ),
  styles: splitWords(
    `background background-color border border-bottom border-color border-left border-radius
     border-right border-style border-top border-width color display font-family font-size font-style
     font-weight height line-height list-style list-style-type margin margin-bottom margin-left
     margin-right margin-top max-width padding padding-bottom padding-left padding-right padding-top
     text-align text-decoration vertical-align width`,
  ),
  tagsRemovedWithContent: splitWords(
    `audio base button canvas embed foreignobject form iframe input link meta object script select
     source style template textarea video`,
  ),
  recolor: mapThemeColors,
})
