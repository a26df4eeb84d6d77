import { expect, test } from 'vitest'
import { getActiveTheme, getThemeVariables, type ThemeSettings } from './themeVariables.ts'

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
    'a panel’s colour follows its base until it has its own',
    { theme_overrides: { bg_surface: '#111111' } },
    { 'bg-surface': '#111111', 'panel-section-bg': '#111111' },
  ],
  [
    'its own colour',
    { theme_overrides: { bg_surface: '#111111', panel_section_bg: '#222222' } },
    { 'panel-section-bg': '#222222' },
  ],
  [
    'both bars',
    {},
    { 'status-bar-bg': '#251f42', 'chrome-backdrop-filter': 'blur(4px)', 'footer-bg': nothing },
  ],
  [
    'no bars',
    { chrome_bars: 'hidden' },
    {
      'status-bar-bg': '#2e2751',
      'header-bg': 'transparent',
      'footer-border': 'transparent',
      'chrome-backdrop-filter': 'none',
    },
  ],
  [
    'a translucent header',
    { theme_overrides: { header_bg: '#251f4280' } },
    { 'header-bg': '#251f4280', 'status-bar-bg': '#2e2751' },
  ],
  [
    'a translucent page without a header',
    { chrome_bars: 'hidden', theme_overrides: { bg_base: '#2e275180' } },
    { 'status-bar-bg': nothing },
  ],
  [
    'a bubble hidden in the old way',
    { theme_overrides: { assistant_bg: 'transparent', assistant_shadow: 'none' } },
    { 'assistant-bg': 'transparent', 'assistant-shadow': 'none' },
  ],
  [
    'the theme’s own background',
    { theme_preset: 'ovlt' },
    { 'chat-bg': 'linear-gradient(#111111, #222222)' },
  ],
  ['a theme without one', {}, { 'chat-bg': 'none' }],
  [
    'a solid colour',
    { theme_overrides: { chat_bg: '#102030' } },
    { 'chat-bg': 'linear-gradient(#102030, #102030)' },
  ],
  [
    'a gradient that is whole',
    { theme_overrides: { _chat_bg_mode: 'gradient', _chat_bg_gradient_start: '#000' } },
    { 'chat-bg': 'linear-gradient(to bottom, #000, #100D1E)' },
  ],
  [
    'a gradient that would end the rule',
    { theme_overrides: { _chat_bg_mode: 'gradient', _chat_bg_gradient_start: '#000) } *{' } },
    { 'chat-bg': 'none' },
  ],
  [
    'pale artwork from elsewhere on the web',
    { theme_overrides: { chat_bg: HILLS, _chat_bg_opacity: '60' } },
    {
      'chat-bg':
        "linear-gradient(rgba(46, 39, 81, 0.4), rgba(46, 39, 81, 0.4)), url('https://assets.example/images/chat-backgrounds/hills.svg')",
    },
  ],
  [
    'the account’s own photo, as a texture',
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
  ['somebody else’s photo', { id: 8, theme_overrides: { chat_bg: PHOTO } }, { 'chat-bg': nothing }],
  [
    'an unknown font, and a shape from before it counted everywhere',
    { interface_shape: 'pill', theme_overrides: { _font_family: 'comic' } },
    { 'font-family': nothing, 'radius-button': nothing },
  ],
  [
    'a shape that counts everywhere',
    { interface_shape: 'pill', theme_overrides: { _shape_scope: 'full' } },
    { 'radius-button': '9999px', 'radius-bubble': '1.25rem', 'radius-container': '1rem' },
  ],
  [
    'the mark in place of the words',
    { header_brand_style: 'icon', hide_top_logo: true },
    { 'top-logo-display': 'none', 'brand-text-display': 'none', 'brand-icon-display': 'inline' },
  ],
])('theme variables: %s', (_what, settings, variables) => {
  const actualVariables = getThemeVariables(settings, DEFAULTS)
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
