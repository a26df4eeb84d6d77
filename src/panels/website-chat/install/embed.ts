/*
 * Generates the code that users paste into their website, either as plain HTML or as a PHP file.
 * Both end in the same `script` element but escape values at different times: the snippet contains
 * values already escaped for HTML, whereas the PHP file stores them as string literals and escapes
 * them for HTML when the page is rendered.
 */
import type { WidgetEmbed } from '../chats.ts'

/**
 * Appended directly to the server URL. It starts with a slash, so the URL is expected to end
 * without one.
 */
const SCRIPT = '/widget/quorvin-widget.js?v=153G'

/** Builds the `script` element that adds the chat to a page. */
export function buildWidgetSnippet(embed: WidgetEmbed): string {
  const getEscapedAttribute = (name: keyof WidgetEmbed) => escapeHtmlAttribute(embed[name])
  return buildScriptTagHtml(getEscapedAttribute('api_url'), [
    ['data-api', getEscapedAttribute('api_url')],
    ['data-widget-key', getEscapedAttribute('widget_key')],
    ['data-accent', getEscapedAttribute('accent')],
    ['data-title', getEscapedAttribute('title')],
    ['data-company', getEscapedAttribute('company')],
    ['data-logo', getEscapedAttribute('logo')],
    ['data-position', 'right'],
  ])
}

/** Builds a PHP file that adds the chat to a website's layout. Its settings are at the top. */
export function buildWidgetPhpInclude(embed: WidgetEmbed): string {
  // Pads the quoted name so that the arrows line up: `'api_url'` has 9 characters and gets 4
  // spaces. The value is inserted unchanged, so callers must escape it first.
  const formatPhpArrayEntry = (name: string, value: string) =>
    `    ${`'${name}'`.padEnd(13)}=> '${value}',`
  const formatEmbedSettingAsPhp = (name: keyof WidgetEmbed) =>
    formatPhpArrayEntry(name, escapePhpString(embed[name]))
  const buildPhpSettingEcho = (settingName: string) =>
    `<?= htmlspecialchars($qv_config['${settingName}']) ?>`
  return [
    '<?php',
    '/**',
    ' * Quorvin Chat Widget — PHP Include',
    ' * Drop this file anywhere in your project and require() it in your layout.',
    ' * Works with any PHP version 7.4+ and any framework.',
    ' */',
    '$qv_config = [',
    formatEmbedSettingAsPhp('api_url'),
    formatEmbedSettingAsPhp('widget_key'),
    formatEmbedSettingAsPhp('accent'),
    `${formatPhpArrayEntry('position', 'right')}   // 'right' or 'left'`,
    formatEmbedSettingAsPhp('title'),
    formatEmbedSettingAsPhp('company'),
    formatEmbedSettingAsPhp('logo'),
    '];',
    '?>',
    buildScriptTagHtml(buildPhpSettingEcho('api_url'), [
      ['data-api', buildPhpSettingEcho('api_url')],
      ['data-widget-key', buildPhpSettingEcho('widget_key')],
      ['data-accent', buildPhpSettingEcho('accent')],
      ['data-position', buildPhpSettingEcho('position')],
      ['data-title', buildPhpSettingEcho('title')],
      ['data-company', buildPhpSettingEcho('company')],
      ['data-logo', buildPhpSettingEcho('logo')],
    ]),
  ].join('\n')
}

/**
 * Inserts the host and values as they are, because they may be PHP tags. Callers must make them
 * fit for a double-quoted attribute.
 */
function buildScriptTagHtml(host: string, attributes: [name: string, value: string][]): string {
  return [
    `<script src="${host}${SCRIPT}"`,
    ...attributes.map(([name, value]) => `        ${name}="${value}"`),
    '        defer></script>',
  ].join('\n')
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }

/**
 * Replaces in a single pass, so the `&` of a new entity isn't escaped again: `A & "B"` becomes `A
 * &amp; &quot;B&quot;`.
 */
const escapeHtmlAttribute = (value: string) =>
  value.replace(/[&"<>]/g, (character) => ENTITIES[character]!)

/**
 * Puts a backslash before each backslash and single quote, so `Bob's` becomes `Bob\'s`. `$&`
 * stands for the matched character.
 */
const escapePhpString = (value: string) => value.replace(/[\\']/g, String.raw`\$&`)
