import { Card, Cards, ToggleRow } from '../../kit/ui/index.ts'
import type { AccountRecord, AccountSettings, SettingsLists } from '../account/accountSettings.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'
import { mergeThemeOverrides, type Edits } from '../account/useSettingsFormActions.ts'
import { ChatBackgroundPicker } from './background/ChatBackgroundPicker.tsx'
import { BrandingCard } from './branding/BrandingCard.tsx'
import { IntakeEmailCard } from './branding/IntakeEmailCard.tsx'
import type { TemplateName } from './templates/useTemplateNameInput.ts'
import { chromeBarsFromFlags } from './theme/chromeBars.ts'
import { ThemeCard } from './theme/ThemeCard.tsx'
import { getActiveTheme, type InterfaceShape, type ActiveTheme } from './theme/themeVariables.ts'
import type { Images } from './useLogoAndBackgroundSettings.ts'
import './appearance.css'

interface AppearanceTabProps {
  settings: AccountSettings
  lists: SettingsLists
  edits: Edits
  templateName: TemplateName
  changeRecord: (update: (record: AccountRecord) => AccountRecord) => void
  images: Images
}

/** Settings for the app's appearance. They apply to everyone in the account. */
export function AppearanceTab(props: AppearanceTabProps) {
  const { settings, lists, edits, templateName, changeRecord, images } = props
  const theme = getActiveTheme(settings, lists)
  const overrides = settings.theme_overrides ?? {}
  return (
    <>
      <BrandingCard settings={settings} edits={edits} logo={images.logo} />
      <IntakeEmailCard slug={settings.email_slug} />
      <ThemeCard
        lists={lists}
        theme={theme}
        edits={edits}
        templateName={templateName}
        onTemplates={(theme_templates) =>
          changeRecord((record) => ({ ...record, lists: { ...record.lists, theme_templates } }))
        }
      />
      <BarsCard bars={theme.bars} edits={edits} />
      <SettingsCard title="Assistant Message Bubble">
        <ToggleRow
          label="Remove the assistant’s bubble paint and shadow while keeping its text and your selected assistant color available for later."
          aria-label="Hide the assistant’s message bubble"
          value={theme.isBubbleHidden}
          onChange={(isHidden) =>
            edits.changeTheme(
              isHidden
                ? { _assistant_bubble_mode: 'hidden' }
                : getVisibleBubbleOverrides(edits.getValues()),
            )
          }
        />
      </SettingsCard>
      <SettingsCard title="Assistant Avatar in Chat">
        <ToggleRow
          label="Show the selected AI persona beside its messages in regular and shared chats. Human-user messages remain unchanged."
          aria-label="Show assistant avatar in chat"
          value={settings.show_assistant_avatar}
          onChange={(show_assistant_avatar) => edits.change({ show_assistant_avatar })}
        />
      </SettingsCard>
      <SettingsCard title="Chat Background">
        <ChatBackgroundPicker
          overrides={overrides}
          catalog={lists.theme_backgrounds}
          assetBase={lists.theme_background_asset_base}
          theme={theme}
          edits={edits}
          photo={images.photo}
        />
      </SettingsCard>
      <FontsCard fonts={lists.interface_fonts} selectedFont={theme.fontId} edits={edits} />
      <ShapesCard selectedShape={settings.interface_shape} edits={edits} />
    </>
  )
}

/**
 * Returns the change that shows the assistant's bubble again. In older settings, a hidden bubble
 * has a transparent background and no shadow, so these are removed, too.
 */
function getVisibleBubbleOverrides({ theme_overrides: overrides }: AccountSettings) {
  return {
    _assistant_bubble_mode: 'visible',
    ...(overrides?.['assistant_bg'] === 'transparent' && { assistant_bg: null }),
    ...(overrides?.['assistant_shadow'] === 'none' && { assistant_shadow: null }),
  }
}

const BarsCard = ({ bars, edits }: { bars: ActiveTheme['bars']; edits: Edits }) => (
  <SettingsCard title="Header & Footer Bars">
    <p>Show either bar independently while keeping its selected colors available when hidden.</p>
    {(['header', 'footer'] as const).map((bar) => (
      <ToggleRow
        key={bar}
        aria-label={`Show ${bar} bar`}
        label={
          <>
            {bar === 'header' ? 'Header bar' : 'Footer bar'}
            <small>{bars[bar] ? 'Visible' : 'Hidden'}</small>
          </>
        }
        value={bars[bar]}
        onChange={(isShown) => {
          const nextBars = { ...bars, [bar]: isShown }
          edits.change({ chrome_bars: chromeBarsFromFlags(nextBars.header, nextBars.footer) })
        }}
      />
    ))}
  </SettingsCard>
)

interface FontsCardProps {
  fonts: SettingsLists['interface_fonts']
  selectedFont: string
  edits: Edits
}

const FontsCard = ({ fonts, selectedFont, edits }: FontsCardProps) => (
  <SettingsCard title="Interface Font">
    <p>
      Choose a UI-safe typeface. Lato is Quorvin Classic; Source Serif 4 is the serif option.
      Document previews and code keep their purpose-built fonts.
    </p>
    <Cards>
      {Object.entries(fonts).map(([id, { name, family, description, category }]) => (
        <Card
          key={id}
          data-font={id}
          style={{ fontFamily: family }}
          title={name}
          note={`${description} · ${category}`}
          selected={id === selectedFont}
          onOpen={() => edits.changeTheme({ _font_family: id })}
        >
          <p>Quorvin keeps the office moving.</p>
        </Card>
      ))}
    </Cards>
  </SettingsCard>
)

const SHAPES = [
  {
    id: 'square',
    label: 'Square',
    description: 'No radius — industrial',
    radius: '0px',
  },
  {
    id: 'rounded',
    label: 'Rounded',
    description: 'Classic Quorvin corners',
    radius: '0.5rem',
  },
  {
    id: 'pill',
    label: 'Pill',
    description: 'Softer GPT-style corners',
    radius: '9999px',
  },
] as const

const ShapesCard = ({ selectedShape, edits }: { selectedShape: InterfaceShape; edits: Edits }) => (
  <SettingsCard title="Interface Shape">
    <p>
      Apply one consistent corner style to form fields, panels and containers, chat bubbles, and
      main/form buttons. Pill uses capsules for single rows and circles for square icon buttons;
      expanding fields and panels stay soft boxes.
    </p>
    <Cards>
      {SHAPES.map(({ id, label, description, radius }) => (
        <Card
          key={id}
          data-shape={id}
          title={label}
          note={description}
          selected={id === selectedShape}
          onOpen={() =>
            edits.change({
              interface_shape: id,
              theme_overrides: mergeThemeOverrides(edits.getValues().theme_overrides, {
                _shape_scope: 'full',
              }),
            })
          }
          endContent={
            <span className="qv-shape-samples" aria-hidden="true">
              <i style={{ borderRadius: radius }} />
              <i style={{ borderRadius: radius }} />
            </span>
          }
        />
      ))}
    </Cards>
  </SettingsCard>
)
