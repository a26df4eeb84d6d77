import { expect, test } from 'vitest'
import {
  getPageNumbersWithPendingSummaries,
  readConversation,
  mergeChatSummaries,
} from './chats.ts'
import { buildWidgetPhpInclude, buildWidgetSnippet } from './install/embed.ts'
import { getBusinessOptions } from './install/websites.ts'

const embed = {
  api_url: 'https://app.quorvin.example',
  widget_key: 'wk_7',
  accent: '#f57f32',
  title: `Ask "Tom" & Co's <b>`,
  company: String.raw`Back\slash`,
  logo: '',
}

test('the embed code of the website chat escapes the values in its attributes', () => {
  expect(buildWidgetSnippet(embed)).toBe(
    String.raw`<script src="https://app.quorvin.example/widget/quorvin-widget.js?v=153G"
        data-api="https://app.quorvin.example"
        data-widget-key="wk_7"
        data-accent="#f57f32"
        data-title="Ask &quot;Tom&quot; &amp; Co's &lt;b&gt;"
        data-company="Back\slash"
        data-logo=""
        data-position="right"
        defer></script>`,
  )
})

test('the PHP file for the website chat escapes the values in its strings', () => {
  expect(buildWidgetPhpInclude(embed)).toBe(
    String.raw`<?php
/**
 * Quorvin Chat Widget — PHP Include
 * Drop this file anywhere in your project and require() it in your layout.
 * Works with any PHP version 7.4+ and any framework.
 */
$qv_config = [
    'api_url'    => 'https://app.quorvin.example',
    'widget_key' => 'wk_7',
    'accent'     => '#f57f32',
    'position'   => 'right',   // 'right' or 'left'
    'title'      => 'Ask "Tom" & Co\'s <b>',
    'company'    => 'Back\\slash',
    'logo'       => '',
];
?>
<script src="<?= htmlspecialchars($qv_config['api_url']) ?>/widget/quorvin-widget.js?v=153G"
        data-api="<?= htmlspecialchars($qv_config['api_url']) ?>"
        data-widget-key="<?= htmlspecialchars($qv_config['widget_key']) ?>"
        data-accent="<?= htmlspecialchars($qv_config['accent']) ?>"
        data-position="<?= htmlspecialchars($qv_config['position']) ?>"
        data-title="<?= htmlspecialchars($qv_config['title']) ?>"
        data-company="<?= htmlspecialchars($qv_config['company']) ?>"
        data-logo="<?= htmlspecialchars($qv_config['logo']) ?>"
        defer></script>`,
  )
})

test('while summaries of website chats are pending, only the list pages that contain these chats are reloaded, and only the summaries are updated', () => {
  const chats = Array.from({ length: 60 }, (_, index) =>
    readConversation({
      id: index + 1,
      visitor_name: `Visitor ${index}`,
      summary_state: [3, 4, 55].includes(index) ? 'pending' : 'ready',
    }),
  ).flatMap((chat) => chat ?? [])
  expect(getPageNumbersWithPendingSummaries(chats)).toEqual([1, 3])
  const fresh = readConversation({ id: 4, visitor_name: 'Other', summary: 'Gutters leak.' })!
  const after = mergeChatSummaries(chats, [fresh])
  expect(after[3]).toMatchObject({ visitor_name: 'Visitor 3', summary: 'Gutters leak.' })
  expect(after.filter((chat, index) => chat !== chats[index])).toHaveLength(1)
})

test('in the settings of the website chat, a business that can no longer be chosen is listed as unavailable', () => {
  const businesses = [{ id: 5, name: 'Brightwater Gutters', primary: false }]
  const getOptionLabels = (chosen: number | null) =>
    getBusinessOptions(businesses, chosen).map(({ label }) => label)
  expect(getOptionLabels(5)).toEqual(['Primary company', 'Brightwater Gutters'])
  expect(getOptionLabels(9)[0]).toBe('Business unavailable — choose another')
})
