import { personaNameMode } from '../../../src/lib/persona.ts'
import type { AccountSettings } from '../../../src/settings/account/accountSettings.ts'
import { emptyChatBackground } from '../../../src/settings/appearance/background/background.ts'
import type { ThemeTemplate } from '../../../src/settings/appearance/templates/templates.ts'
import {
  getPersonaAvatarPath,
  PERSONA_OPTIONS,
} from '../../../src/settings/personas/personaOptions.ts'
import { findPersona } from '../../../src/settings/personas/personas.ts'
import { ACCOUNT } from '../../company/company.ts'
import { validateFields } from '../../world/checks.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAccountOwner } from '../app/session.ts'
import { CONFIDENTIAL, SETTINGS, TEMPLATES } from './accountSample.ts'
import { drawBackgroundArtwork, isArtworkId } from './artwork.ts'
import { toIndustryKey, TRADES } from './industries.ts'
import { drawPersonaPortrait } from './portraits.ts'
import { getSampleAppearance, THEME_DEFAULTS, createThemeCss, type Theme } from './themeCss.ts'

type Template = ThemeTemplate & { id: number }

const MB = 1024 * 1024
const PATH = '/api/account-settings'

/**
 * Endpoints for the settings of the whole account, which its owner can change: the assistant's
 * persona, its knowledge, and the appearance.
 */
export default function accountSettings(world: World) {
  const currentSession = world.use(session)
  let settings: AccountSettings = structuredClone(SETTINGS)
  let confidential = structuredClone(CONFIDENTIAL)
  /** Uploaded logos and photos, by their URL path. */
  const pictures = new Map<string, File>()
  const templates = world.table<Template>({
    item: 'template',
    sample: structuredClone(TEMPLATES),
    check: { name: (name) => !name?.trim() && 'Give the template a name.' },
  })

  const requireAccountOwner = () => {
    if (!isAccountOwner(currentSession))
      throw refuse(403, 'Only the account owner can change these settings.')
  }

  /**
   * Saves the settings of the account. If they change the appearance, open phone apps are notified.
   */
  function storeAccountSettings(input: Partial<AccountSettings>): void {
    const before = createThemeCss(settings)
    settings = { ...settings, ...input }
    if (before !== createThemeCss(settings))
      world.publish(`account.${ACCOUNT.id}`, 'theme-changed', {})
  }

  /** Saves the owner's settings, and applies them to the next page load. */
  function applyAccountSettings(input: Partial<AccountSettings>): void {
    storeAccountSettings(input)
    currentSession.persona = settings.persona || 'quorvin'
    currentSession.personaProfile = getSelectedPersonaProfile(settings)
    currentSession.chatAvatarEnabled = settings.show_assistant_avatar
    currentSession.displayName = settings.display_name
    currentSession.logoUrl = settings.logo_url ?? ''
    currentSession.clientToolAccess = { ...settings.client_tool_access }
  }

  const getAppearanceOptions = () => ({
    ...THEME_DEFAULTS,
    theme_templates: templates.all(),
    custom_persona_options: PERSONA_OPTIONS,
  })

  const changeChatBackground = (background: Record<string, string>) => {
    const keptOverrides = Object.entries(settings.theme_overrides ?? {}).filter(
      ([field]) => !(field in emptyChatBackground()),
    )
    applyAccountSettings({
      theme_overrides: { ...Object.fromEntries(keptOverrides), ...background },
    })
    return { success: true, theme_overrides: settings.theme_overrides }
  }

  const storePicture = (folder: string, picture: File, extension: string) => {
    const path = `/storage/${folder}/${ACCOUNT.id}/${world.nextId()}.${extension}`
    pictures.set(path, picture)
    return path
  }

  world.on(`GET ${PATH}`, () => ({
    is_owner: isAccountOwner(currentSession),
    can_manage_confidential: isAccountOwner(currentSession),
    confidential_mode: confidential,
    confidential_mode_industry: settings.industry,
    persona_profile: currentSession.personaProfile,
    ...(isAccountOwner(currentSession) && { settings, ...getAppearanceOptions() }),
  }))
  world.on(`PUT ${PATH}`, ({ json }) => {
    requireAccountOwner()
    const { id, email_slug, logo_url, ...input } = json<AccountSettings>()
    validateFields({ ...settings, ...input }, CHECKS)
    applyAccountSettings(input)
    return {
      success: true,
      settings,
      ...getAppearanceOptions(),
      persona_profile: currentSession.personaProfile,
      chat_avatar_enabled: settings.show_assistant_avatar,
    }
  })
  // Send the style sheet without the content type for CSS, because the real service may omit it,
  // too. The app has to work without it.
  world.on(`GET ${PATH}/theme-css`, () => new Response(createThemeCss(settings)))

  world.on(`POST ${PATH}/upload-logo`, ({ files }) => {
    requireAccountOwner()
    const [logo] = files('logo')
    if (!logo || !/^image\/(png|jpeg|svg\+xml|webp)$/.test(logo.type))
      throw refuse(422, 'The logo must be a PNG, JPG, SVG or WebP image.')
    if (logo.size > 2 * MB) throw refuse(422, 'The logo can’t be larger than 2 MB.')
    const extension = logo.name.split('.').at(-1) ?? 'png'
    applyAccountSettings({ logo_url: storePicture('logos', logo, extension) })
    return { success: true, logo_url: settings.logo_url }
  })
  world.on(`DELETE ${PATH}/logo`, () => {
    requireAccountOwner()
    applyAccountSettings({ logo_url: null })
  })

  world.on(`POST ${PATH}/upload-background`, ({ files, json }) => {
    requireAccountOwner()
    const [photo] = files('background')
    if (!photo || !/^image\/(png|jpeg|webp)$/.test(photo.type))
      throw refuse(422, 'The background must be a PNG, JPG or WebP image.')
    if (photo.size > 8 * MB) throw refuse(422, 'The background can’t be larger than 8 MB.')
    const { background_size: size = 'cover', ...sent } = json<Record<string, string>>()
    const isTile = size === 'tile'
    return changeChatBackground({
      chat_bg: `url('${storePicture('theme-backgrounds', photo, 'webp')}')`,
      chat_bg_position: sent['background_position'] ?? 'center',
      chat_bg_size: isTile ? 'auto' : size,
      chat_bg_repeat: isTile ? 'repeat' : 'no-repeat',
      _chat_bg_opacity: sent['background_opacity'] ?? '30',
    })
  })
  world.on(`DELETE ${PATH}/background`, () => {
    requireAccountOwner()
    return changeChatBackground({})
  })

  const changeThemeTemplatesAsOwner = (changeTemplates: () => unknown) => {
    requireAccountOwner()
    changeTemplates()
    return { success: true, theme_templates: templates.all() }
  }
  world.on(`POST ${PATH}/theme-templates`, ({ json }) =>
    changeThemeTemplatesAsOwner(() => templates.add(json<Template>())),
  )
  world.on(`PUT ${PATH}/theme-templates/:id`, ({ params, json }) =>
    changeThemeTemplatesAsOwner(() => templates.change(params.id, json<Template>())),
  )
  world.on(`DELETE ${PATH}/theme-templates/:id`, ({ params }) =>
    changeThemeTemplatesAsOwner(() => templates.remove(params.id)),
  )

  world.on(`POST ${PATH}/confidential-mode/enable`, ({ json }) => {
    requireAccountOwner()
    if (json()['confirmation'] !== 'CONFIRM') throw refuse(422, 'Type CONFIRM to continue.')
    confidential = { ...confidential, enabled: true, enabled_at: new Date().toISOString() }
    return { success: true, confidential_mode: confidential }
  })

  world.on(`GET ${PATH}/specialties/:industry`, ({ params }) =>
    Response.json(
      (TRADES[params.industry]?.specialties ?? []).map((label) => ({
        value: toIndustryKey(label),
        label,
      })),
    ),
  )
  world.on(`GET ${PATH}/industry-suggestions/:industry`, ({ params, query }) => {
    const trade = TRADES[params.industry] ?? TRADES['general']!
    const specialty = trade.specialties?.find(
      (name) => toIndustryKey(name) === query.get('specialty'),
    )
    const { services, tools, regulatory = '', placeholder } = trade
    return {
      services: specialty ? [...services, `${specialty} terms`] : services,
      tools,
      regulatory,
      placeholder,
    }
  })

  const createSvgResponse = (svg: string | null) => {
    if (!svg) throw refuse(404, 'This picture no longer exists.')
    return new Response(svg, { headers: { 'Content-Type': 'image/svg+xml' } })
  }
  const removeExtension = (file: string) => file.replace(/\.\w+$/, '')
  world.on('GET /images/avatars/:file', ({ params }) =>
    createSvgResponse(drawPersonaPortrait(removeExtension(params.file))),
  )
  world.on('GET /images/chat-backgrounds/:file', ({ params }) => {
    const id = removeExtension(params.file)
    return createSvgResponse(isArtworkId(id) ? drawBackgroundArtwork(id) : null)
  })
  for (const folder of ['logos', 'theme-backgrounds'])
    world.on(`GET /storage/${folder}/:account/:file`, ({ path }) => {
      const picture = pictures.get(path)
      if (!picture) throw refuse(404, 'This picture no longer exists.')
      return new Response(picture, { headers: { 'Content-Type': picture.type } })
    })

  return {
    getThemeCss: () => createThemeCss(settings),
    isConfidential: () => confidential.enabled === true,
    setTheme: ({
      preset = settings.theme_preset,
      shape = settings.interface_shape,
    }: Partial<Theme>) => storeAccountSettings(getSampleAppearance({ preset, shape })),
  }
}

const CHECKS = {
  display_name: (name?: string) =>
    (name?.length ?? 0) > 100 && 'The header text can have up to 100 characters.',
  custom_persona: (persona?: AccountSettings['custom_persona']) =>
    !persona?.name.trim() && 'Give your custom persona a name.',
}

/** Returns the assistant's persona in the format that the chat expects. */
function getSelectedPersonaProfile({
  persona,
  persona_name_preferences: names,
  persona_name_mode: usual,
  custom_persona: custom,
}: AccountSettings) {
  const key = persona || 'quorvin'
  const { name, nickname } = (key === 'custom' ? custom : findPersona(key)) ?? custom
  const usesNickname = personaNameMode(names, key, usual) === 'nickname'
  return {
    key,
    name: (usesNickname && nickname?.trim()) || name,
    voice_key: key === 'custom' ? custom.voice_key : key,
    avatar_url:
      key === 'custom' ? getPersonaAvatarPath(custom.avatar) : (findPersona(key)?.avatar ?? ''),
    configured: true,
  }
}
