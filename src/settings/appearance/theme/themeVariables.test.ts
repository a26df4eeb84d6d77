import { expect, test } from 'vitest'
import { getActiveTheme, getThemeCssVariables, type ThemeSettings } from './themeVariables.ts'

const HILLS = "url('/images/chat-backgrounds/hills.svg')"
const PHOTO = "url('/storage/theme-backgrounds/7/roof.webp')"
const DEFAULTS = {
  custom_palette_defaults: {
    accent: '#f57f32',
    bg_base: '#2e2751',
    bg_surface: '#3a3461',
    header_bg: '#251f42',
    assistant_bg: '#413a69',
  },
  preset_palette_defaults: {},
  preset_background_defaults: { ovlt: 'linear-gradient(#111111, #222222)' },
  theme_backgrounds: [{ id: 'ovlt', name: 'Hills', url: '', value: HILLS, theme: '' }],
  theme_background_asset_base: 'https://assets.example',
  interface_fonts: { lato: { family: 'Lato', name: 'Lato', description: '', category: '' } },
}

const nothing = undefined

test.each<[what: string, settings: ThemeSettings, variables: Record<string, string | undefined>]>([
  [
    'a panel section has the color of its surface by default',
    { theme_overrides: { bg_surface: '#111111' } },
    { 'bg-surface': '#111111', 'panel-section-bg': '#111111' },
  ],
  [
    'a panel section can have its own color',
    { theme_overrides: { bg_surface: '#111111', panel_section_bg: '#222222' } },
    { 'panel-section-bg': '#222222' },
  ],
  [
    'header and footer bars are visible',
    {},
    { 'status-bar-bg': '#251f42', 'chrome-backdrop-filter': 'blur(4px)', 'footer-bg': nothing },
  ],
  [
    'header and footer bars are hidden',
    { chrome_bars: 'hidden' },
    {
      'status-bar-bg': '#2e2751',
      'header-bg': 'transparent',
      'footer-border': 'transparent',
      'chrome-backdrop-filter': 'none',
    },
  ],
  [
    'the status bar is opaque above a translucent header',
    { theme_overrides: { header_bg: '#251f4280' } },
    { 'header-bg': '#251f4280', 'status-bar-bg': '#2e2751' },
  ],
  [
    'the status bar has no color if the header is hidden and the page is translucent',
    { chrome_bars: 'hidden', theme_overrides: { bg_base: '#2e275180' } },
    { 'status-bar-bg': nothing },
  ],
  [
    'the assistant’s bubble is hidden by older settings',
    { theme_overrides: { assistant_bg: 'transparent', assistant_shadow: 'none' } },
    { 'assistant-bg': 'transparent', 'assistant-shadow': 'none' },
  ],
  [
    'the theme’s default background is used',
    { theme_preset: 'ovlt' },
    { 'chat-bg': 'linear-gradient(#111111, #222222)' },
  ],
  ['a theme without a default background has none', {}, { 'chat-bg': 'none' }],
  [
    'a solid color is used as the background',
    { theme_overrides: { chat_bg: '#102030' } },
    { 'chat-bg': 'linear-gradient(#102030, #102030)' },
  ],
  [
    'a custom gradient gets a default end color',
    { theme_overrides: { _chat_bg_mode: 'gradient', _chat_bg_gradient_start: '#000' } },
    { 'chat-bg': 'linear-gradient(to bottom, #000, #100D1E)' },
  ],
  [
    'a gradient with a CSS injection is ignored',
    { theme_overrides: { _chat_bg_mode: 'gradient', _chat_bg_gradient_start: '#000) } *{' } },
    { 'chat-bg': 'none' },
  ],
  [
    'artwork with reduced opacity is loaded from the asset host',
    { theme_overrides: { chat_bg: HILLS, _chat_bg_opacity: '60' } },
    {
      'chat-bg':
        "linear-gradient(rgba(46, 39, 81, 0.4), rgba(46, 39, 81, 0.4)), url('https://assets.example/images/chat-backgrounds/hills.svg')",
    },
  ],
  [
    'the account’s own photo is repeated as a texture',
    {
      id: 7,
      theme_overrides: { chat_bg: PHOTO, chat_bg_repeat: 'repeat', chat_bg_position: '30% 40%' },
    },
    {
      'chat-bg': "url('https://assets.example/storage/theme-backgrounds/7/roof.webp')",
      'chat-bg-repeat': 'repeat',
      'chat-bg-position': 'center',
    },
  ],
  [
    'a photo of another account is ignored',
    { id: 8, theme_overrides: { chat_bg: PHOTO } },
    { 'chat-bg': nothing },
  ],
  [
    'an unknown font is ignored, and an old shape setting doesn’t change the buttons',
    { interface_shape: 'pill', theme_overrides: { _font_family: 'comic' } },
    { 'font-family': nothing, 'radius-button': nothing },
  ],
  [
    'the interface shape applies to buttons, bubbles and containers',
    { interface_shape: 'pill', theme_overrides: { _shape_scope: 'full' } },
    { 'radius-button': '9999px', 'radius-bubble': '1.25rem', 'radius-container': '1rem' },
  ],
  [
    'the header shows the brand icon instead of the name',
    { header_brand_style: 'icon', hide_top_logo: true },
    { 'top-logo-display': 'none', 'brand-text-display': 'none', 'brand-icon-display': 'inline' },
  ],
])('theme variables: %s', (_what, settings, variables) => {
  const actualVariables = getThemeCssVariables(settings, DEFAULTS)
  const actualEntries = Object.keys(variables).map((name) => [
    name,
    actualVariables[`--qv-${name}`],
  ])
  expect(Object.fromEntries(actualEntries)).toEqual(variables)
})

test('a custom theme is based on the classic one', () => {
  const theme = getActiveTheme({ theme_preset: 'custom' }, DEFAULTS)
  expect(theme).toMatchObject({ id: 'classic', isUserTheme: true })
})
