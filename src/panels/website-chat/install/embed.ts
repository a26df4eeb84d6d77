import type { WidgetEmbed } from '../chats.ts'

const SCRIPT = '/widget/quorvin-widget.js?v=153G'

/** The `script` element for the end of a page. */
export function buildWidgetSnippet(embed: WidgetEmbed): string {
  const value = (name: keyof WidgetEmbed) => inAttribute(embed[name])
  return scriptElement(value('api_url'), [
    ['data-api', value('api_url')],
    ['data-widget-key', value('widget_key')],
    ['data-accent', value('accent')],
    ['data-title', value('title')],
    ['data-company', value('company')],
    ['data-logo', value('logo')],
    ['data-position', 'right'],
  ])
}

/** A file for the layout of PHP sites, with the settings at the top. */
export function buildWidgetPhpInclude(embed: WidgetEmbed): string {
  const setting = (name: string, value: string) => `    ${`'${name}'`.padEnd(13)}=> '${value}',`
  const given = (name: keyof WidgetEmbed) => setting(name, inPhpString(embed[name]))
  const echo = (name: string) => `<?= htmlspecialchars($qv_config['${name}']) ?>`
  return [
    '<?php',
    '/**',
    ' * Quorvin Chat Widget — PHP Include',
    ' * Drop this file anywhere in your project and require() it in your layout.',
    ' * Works with any PHP version 7.4+ and any framework.',
    ' */',
    '$qv_config = [',
    given('api_url'),
    given('widget_key'),
    given('accent'),
    `${setting('position', 'right')}   // 'right' or 'left'`,
    given('title'),
    given('company'),
    given('logo'),
    '];',
    '?>',
    scriptElement(echo('api_url'), [
      ['data-api', echo('api_url')],
      ['data-widget-key', echo('widget_key')],
      ['data-accent', echo('accent')],
      ['data-position', echo('position')],
      ['data-title', echo('title')],
      ['data-company', echo('company')],
      ['data-logo', echo('logo')],
    ]),
  ].join('\n')
}

function scriptElement(host: string, attributes: [name: string, value: string][]): string {
  return [
    `<script src="${host}${SCRIPT}"`,
    ...attributes.map(([name, value]) => `        ${name}="${value}"`),
    '        defer></script>',
  ].join('\n')
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }

const inAttribute = (value: string) => value.replace(/[&"<>]/g, (sign) => ENTITIES[sign]!)

const inPhpString = (value: string) => value.replace(/[\\']/g, String.raw`\$&`)
