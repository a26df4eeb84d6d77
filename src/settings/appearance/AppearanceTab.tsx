/*
 * Draws the appearance settings from the edited values and sends choices back through
 * `formActions`, without any state of its own. `getActiveTheme` combines the settings with the
 * lists into the theme that several cards display. The bubble, the font and the chat background
 * are stored as overrides of the theme, while the shape, the bars and the avatar have their own
 * fields in the settings. The list of templates takes another path: it goes directly into the
 * account record and isn't part of the form's values.
 */
import { Card, Cards, ToggleRow } from '../../kit/ui/index.ts'
import type { AccountRecord } from '../account/accountRequests.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import type { SettingsLists } from '../account/settingsLists.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'
import { mergeThemeOverrides, type SettingsFormActions } from '../account/useSettingsFormActions.ts'
import { ChatBackgroundPicker } from './background/ChatBackgroundPicker.tsx'
import { BrandingCard } from './branding/BrandingCard.tsx'
import { IntakeEmailCard } from './branding/IntakeEmailCard.tsx'
import type { TemplateNameInput } from './templates/useTemplateNameInput.ts'
import { chromeBarsFromFlags } from './theme/chromeBars.ts'
import { ThemeCard } from './theme/ThemeCard.tsx'
import { getActiveTheme, type InterfaceShape, type ActiveTheme } from './theme/themeVariables.ts'
import type { Images } from './useLogoAndBackgroundSettings.ts'
import './appearance.css'

/**
 * `settings` contains the values as edited in the form, while `changeRecord` updates the record
 * that the form was loaded from. Keep the two apart: a choice that should wait for the form to be
 * saved belongs in `formActions`.
 */
interface AppearanceTabProps {
  settings: AccountSettings
  lists: SettingsLists
  formActions: SettingsFormActions
  templateName: TemplateNameInput
  /**
   * Takes a function instead of a finished record, so that an update builds on the record it is
   * given and keeps the other lists.
   */
  changeRecord: (update: (record: AccountRecord) => AccountRecord) => void
  images: Images
}

/** Settings for the app's appearance. They apply to everyone in the account. */
export function AppearanceTab(props: AppearanceTabProps) {
  const { settings, lists, formActions, templateName, changeRecord, images } = props
  const theme = getActiveTheme(settings, lists)
  // `theme_overrides` is null when the account has no changes to its theme. The background picker
  // reads single fields, so it gets an empty object instead.
  const overrides = settings.theme_overrides ?? {}
  return (
    <>
      <BrandingCard settings={settings} formActions={formActions} logo={images.logo} />
      <IntakeEmailCard slug={settings.email_slug} />
      <ThemeCard
        lists={lists}
        theme={theme}
        formActions={formActions}
        templateName={templateName}
        onTemplates={(theme_templates) =>
          changeRecord((record) => ({ ...record, lists: { ...record.lists, theme_templates } }))
        }
      />
      <BarsCard bars={theme.bars} formActions={formActions} />
      <SettingsCard title="Assistant Message Bubble">
        <ToggleRow
          label="Remove the assistant’s bubble paint and shadow while keeping its text and your selected assistant color available for later."
          aria-label="Hide the assistant’s message bubble"
          value={theme.isBubbleHidden}
          onChange={(isHidden) =>
            formActions.changeTheme(
              isHidden
                ? { _assistant_bubble_mode: 'hidden' }
                : getVisibleBubbleOverrides(formActions.getValues()),
            )
          }
        />
      </SettingsCard>
      <SettingsCard title="Assistant Avatar in Chat">
        <ToggleRow
          label="Show the selected AI persona beside its messages in regular and shared chats. Human-user messages remain unchanged."
          aria-label="Show assistant avatar in chat"
          value={settings.show_assistant_avatar}
          onChange={(show_assistant_avatar) => formActions.change({ show_assistant_avatar })}
        />
      </SettingsCard>
      <SettingsCard title="Chat Background">
        <ChatBackgroundPicker
          overrides={overrides}
          catalog={lists.theme_backgrounds}
          assetBase={lists.theme_background_asset_base}
          theme={theme}
          formActions={formActions}
          photo={images.photo}
        />
      </SettingsCard>
      <FontsCard
        fonts={lists.interface_fonts}
        selectedFont={theme.fontId}
        formActions={formActions}
      />
      <ShapesCard selectedShape={settings.interface_shape} formActions={formActions} />
    </>
  )
}

/**
 * Returns the change that shows the assistant's bubble again. In older settings, a hidden bubble
 * has a transparent background and no shadow, so these are removed, too.
 */
function getVisibleBubbleOverrides({ theme_overrides: overrides }: AccountSettings) {
  // Only these exact values are reset. With an `assistant_bg` of '#223344' and an
  // `assistant_shadow` of 'none', the patch sets the mode and clears the shadow, but keeps the
  // color. A condition that is false or undefined adds nothing to the spread object.
  return {
    _assistant_bubble_mode: 'visible',
    ...(overrides?.['assistant_bg'] === 'transparent' && { assistant_bg: null }),
    ...(overrides?.['assistant_shadow'] === 'none' && { assistant_shadow: null }),
  }
}

/**
 * Both bars share the single field `chrome_bars`, so each toggle has to write the state of both.
 * Their colors aren't touched here, which is why they are still there when a bar is shown again.
 */
const BarsCard = ({
  bars,
  formActions,
}: {
  bars: ActiveTheme['bars']
  formActions: SettingsFormActions
}) => (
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
          // Copies both flags and replaces the one that was toggled. If both bars are visible and
          // the footer is turned off, `chromeBarsFromFlags` gets `true, false`, and the header
          // stays visible.
          const nextBars = { ...bars, [bar]: isShown }
          formActions.change({ chrome_bars: chromeBarsFromFlags(nextBars.header, nextBars.footer) })
        }}
      />
    ))}
  </SettingsCard>
)

interface FontsCardProps {
  /**
   * The keys are the ids that are stored in `_font_family`. The `family` of an entry is only used
   * to draw its card in that font.
   */
  fonts: SettingsLists['interface_fonts']
  /**
   * Compared with the keys of `fonts`. If it isn't among them, no card is selected.
   */
  selectedFont: string
  formActions: SettingsFormActions
}

const FontsCard = ({ fonts, selectedFont, formActions }: FontsCardProps) => (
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
          onOpen={() => formActions.changeTheme({ _font_family: id })}
        >
          <p>Quorvin keeps the office moving.</p>
        </Card>
      ))}
    </Cards>
  </SettingsCard>
)

/**
 * The ids are the values stored in `interface_shape`, so renaming one would leave accounts that
 * have the old value without a selected card. `radius` only styles the two samples on each card.
 * `as const` keeps each id as a literal type instead of a plain string.
 */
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

/**
 * Selecting a shape changes two fields in one call, so the shape and its scope can't get out of
 * step. The overrides are merged with the current ones first, because `theme_overrides` is passed
 * as a whole. For example, `{ _font_family: 'a' }` becomes `{ _font_family: 'a', _shape_scope:
 * 'full' }`, and null becomes `{ _shape_scope: 'full' }`.
 */
const ShapesCard = ({
  selectedShape,
  formActions,
}: {
  /**
   * `readAccountSettings` keeps shapes that it doesn't know, so this value can be missing from
   * `SHAPES`. Then no card is selected, and the stored shape stays until the user selects another.
   */
  selectedShape: InterfaceShape
  formActions: SettingsFormActions
}) => (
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
            formActions.change({
              interface_shape: id,
              // Apply the shape to all elements. In older themes, it only applied to some.
              theme_overrides: mergeThemeOverrides(formActions.getValues().theme_overrides, {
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
