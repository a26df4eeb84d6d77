import type { WidgetEmbed } from '../chats.ts'

const SCRIPT = '/widget/quorvin-widget.js?v=153G'

/** Builds the `script` element that adds the chat to a page. */
export function buildWidgetSnippet(embed: WidgetEmbed): string {
  const getAttributeValue = (name: keyof WidgetEmbed) => escapeAttribute(embed[name])
  return buildScriptElement(getAttributeValue('api_url'), [
    ['data-api', getAttributeValue('api_url')],
    ['data-widget-key', getAttributeValue('widget_key')],
    ['data-accent', getAttributeValue('accent')],
    ['data-title', getAttributeValue('title')],
    ['data-company', getAttributeValue('company')],
    ['data-logo', getAttributeValue('logo')],
    ['data-position', 'right'],
  ])
}

/** Builds a PHP file that adds the chat to a website's layout. Its settings are at the top. */
export function buildWidgetPhpInclude(embed: WidgetEmbed): string {
  const formatPhpArrayEntry = (name: string, value: string) =>
    `    ${`'${name}'`.padEnd(13)}=> '${value}',`
  const formatEmbedSetting = (name: keyof WidgetEmbed) =>
    formatPhpArrayEntry(name, escapePhpString(embed[name]))
  const buildPhpEcho = (name: string) => `<?= htmlspecialchars($qv_config['${name}']) ?>`
  return [
    '<?php',
    '/**',
    ' * Quorvin Chat Widget — PHP Include',
    ' * Drop this file anywhere in your project and require() it in your layout.',
    ' * Works with any PHP version 7.4+ and any framework.',
    ' */',
    '$qv_config = [',
    formatEmbedSetting('api_url'),
    formatEmbedSetting('widget_key'),
    formatEmbedSetting('accent'),
    `${formatPhpArrayEntry('position', 'right')}   // 'right' or 'left'`,
    formatEmbedSetting('title'),
    formatEmbedSetting('company'),
    formatEmbedSetting('logo'),
    '];',
    '?>',
    buildScriptElement(buildPhpEcho('api_url'), [
      ['data-api', buildPhpEcho('api_url')],
      ['data-widget-key', buildPhpEcho('widget_key')],
      ['data-accent', buildPhpEcho('accent')],
      ['data-position', buildPhpEcho('position')],
      ['data-title', buildPhpEcho('title')],
      ['data-company', buildPhpEcho('company')],
      ['data-logo', buildPhpEcho('logo')],
    ]),
  ].join('\n')
}

function buildScriptElement(host: string, attributes: [name: string, value: string][]): string {
  return [
    `<script src="${host}${SCRIPT}"`,
    ...attributes.map(([name, value]) => `        ${name}="${value}"`),
    '        defer></script>',
  ].join('\n')
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }

const escapeAttribute = (value: string) =>
  value.replace(/[&"<>]/g, (character) => ENTITIES[character]!)

const escapePhpString = (value: string) => value.replace(/[\\']/g, String.raw`\$&`)
