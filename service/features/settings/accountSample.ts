import type { AccountSettings } from '../../../src/settings/account/accountSettings.ts'
import type { ThemeTemplate } from '../../../src/settings/appearance/templates/templates.ts'
import type { ConfidentialStatus } from '../../../src/settings/knowledge/confidentialMode.ts'
import { CUSTOM_PERSONA_DEFAULTS } from '../../../src/settings/personas/customPersona.ts'
import { ACCOUNT } from '../../company/company.ts'
import { getSampleAppearance } from './themeCss.ts'

export const SETTINGS: AccountSettings = {
  id: ACCOUNT.id,
  email_slug: ACCOUNT.slug,
  logo_url: null,
  persona: 'quorvin',
  persona_name_mode: 'proper',
  persona_name_preferences: {},
  persona_proactivity: { quorvin: 3 },
  custom_persona: CUSTOM_PERSONA_DEFAULTS,
  industry: 'construction',
  industry_specialty: 'roofing',
  services: [
    'Roof inspections',
    'Material estimates',
    'Job scheduling',
    'Insurance claims',
    'Slate restoration',
  ],
  tools_software: ['JobNimbus', 'Procore', 'QuickBooks', 'Hail map'],
  regulatory_notes:
    'OSHA fall protection applies above six feet. Permits are pulled before work begins.',
  custom_expertise: 'We never quote by phone. We inspect every roof first.',
  display_name: ACCOUNT.name,
  hide_top_logo: false,
  header_brand_style: 'text',
  ...getSampleAppearance({ preset: 'classic', shape: 'rounded' }),
  show_assistant_avatar: false,
  client_tool_access: { image_generation: true },
}

export const TEMPLATES: Omit<ThemeTemplate, 'id'>[] = [
  {
    name: 'Storm season',
    theme_preset: 'kestrel_roofing',
    theme_overrides: { accent: '#f2b13c' },
    interface_shape: 'rounded',
    chrome_bars: 'header_only',
  },
  {
    name: 'Office daylight',
    theme_preset: 'light_clean',
    theme_overrides: { _font_family: 'source_serif', _shape_scope: 'full' },
    interface_shape: 'pill',
    chrome_bars: 'solid',
  },
]

export const CONFIDENTIAL: ConfidentialStatus = {
  enabled: false,
  enabled_at: null,
  disclosure: {
    configured: true,
    allowed_providers: ['Quorvin', 'Anthropic'],
    excluded_items: ['DeepSeek models', 'Web search by third parties', 'The “Quick” model'],
    image_provider: 'Quorvin',
    image_models: ['Quorvin Image 2'],
    image_edit_model: null,
    zero_data_retention: false,
    zdr_providers: ['Quorvin'],
    video_generation: false,
  },
}
