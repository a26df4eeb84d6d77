import { useState, type CSSProperties, type ReactNode } from 'react'
import {
  Button,
  Card,
  Cards,
  ColorField,
  FieldGrid,
  SelectFilesButton,
  NumberField,
  RangeField,
  SelectField,
} from '../../../kit/ui/index.ts'
import { toHexRgb } from '../../../lib/colors.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import type { Edits } from '../../account/useSettingsFormActions.ts'
import type { ActiveTheme } from '../theme/themeVariables.ts'
import {
  getBackgroundType,
  CHAT_BACKGROUND_PRESETS,
  CHAT_BACKGROUND_TYPES,
  chatBackgroundLayers,
  getArtworkBackgroundOverrides,
  getPatchForBackgroundType,
  clampChatBackgroundOpacity,
  emptyChatBackground,
  GRADIENT_DIRECTIONS,
  type BackgroundType,
  type ThemeBackground,
  type ThemeOverrides,
} from './background.ts'
import type { BackgroundPhoto } from './useBackgroundPhoto.ts'

interface ChatBackgroundPickerProps {
  overrides: ThemeOverrides
  catalog: readonly ThemeBackground[]
  assetBase: string
  theme: ActiveTheme
  edits: Edits
  photo: BackgroundPhoto
}

/** Lets the user choose the background of conversations. */
export function ChatBackgroundPicker(props: ChatBackgroundPickerProps) {
  const { overrides, catalog, theme, edits, photo } = props
  const baseColor = toHexRgb(theme.getColor('bg_base'), theme.preset.bg)
  const storedType = getBackgroundType(overrides, catalog)
  // `stored` is the type of the current background, and `shown` is the type whose options are
  // displayed. They differ until the user has chosen one of these options.
  const [type, setType] = useState({ stored: storedType, shown: storedType })
  if (type.stored !== storedType) setType({ stored: storedType, shown: storedType })

  const selectBackgroundType = (newType: BackgroundType) => {
    setType({ stored: storedType, shown: newType })
    if (newType === storedType) return
    const choice = { overrides, catalog, themeId: theme.id, baseColor }
    const patch = getPatchForBackgroundType(newType, choice)
    if (patch) edits.changeTheme(patch)
  }
  const { Choices } = CHOICES_BY_TYPE[type.shown]
  return (
    <section aria-label="Chat background choices" className="qv-background-picker">
      <p>
        Choose what sits behind your conversation. Your theme colors and message text stay
        independent.
      </p>
      <fieldset disabled={photo.busy}>
        <Cards className="qv-background-types" aria-label="Background type">
          {CHAT_BACKGROUND_TYPES.map(({ id, label, description }) => (
            <Card
              key={id}
              title={label}
              note={description}
              selected={id === type.shown}
              onOpen={() => selectBackgroundType(id)}
            />
          ))}
        </Cards>
        <Choices {...props} baseColor={baseColor} />
        {theme.background.startsWith('url(') && <BackgroundImageSettings {...props} />}
        <ChatBackgroundPreview {...props} baseColor={baseColor} />
        {storedType !== 'theme' && (
          <div>
            <Button tone="quiet" busy={photo.isRemoving} onClick={photo.remove}>
              Remove background & use theme default
            </Button>
          </div>
        )}
      </fieldset>
      <p>
        <small>Use Save Changes at the bottom of Account Settings to keep your selections.</small>
      </p>
    </section>
  )
}

type ChoicesProps = ChatBackgroundPickerProps & { baseColor: string }

const ThemeDefaultInfo = ({ theme }: ChoicesProps) => (
  <p>Uses {theme.preset.name}’s original background. Changing themes updates it automatically.</p>
)

const SolidColorField = ({ overrides, edits, baseColor }: ChoicesProps) => (
  <ColorField
    label="Solid background color"
    value={toHexRgb(overrides['_chat_bg_flat'] ?? overrides['chat_bg'], baseColor)}
    onChange={(color) =>
      edits.changeTheme({ _chat_bg_mode: 'flat', _chat_bg_flat: color, chat_bg: null })
    }
  />
)

const CustomGradientFields = ({ overrides, edits, baseColor }: ChoicesProps) => (
  <FieldGrid columns={3}>
    <ColorField
      label="Gradient start color"
      value={toHexRgb(overrides['_chat_bg_gradient_start'], baseColor)}
      onChange={(color) => edits.changeTheme({ _chat_bg_gradient_start: color })}
    />
    <ColorField
      label="Gradient end color"
      value={toHexRgb(overrides['_chat_bg_gradient_end'], '#100d1e')}
      onChange={(color) => edits.changeTheme({ _chat_bg_gradient_end: color })}
    />
    <SelectField
      label="Gradient direction"
      options={GRADIENT_DIRECTIONS}
      value={(overrides['_chat_bg_gradient_direction'] ?? 'to bottom') as Direction}
      onChange={(direction) => edits.changeTheme({ _chat_bg_gradient_direction: direction })}
    />
  </FieldGrid>
)

type Direction = (typeof GRADIENT_DIRECTIONS)[number]['value']

const GradientCards = ({ overrides, edits }: ChoicesProps) => (
  <Cards size="small">
    {CHAT_BACKGROUND_PRESETS.map(({ name, value }) => (
      <Card
        key={name}
        className="qv-settings-swatch"
        picture={<span style={{ background: value }} />}
        title={name}
        selected={overrides['chat_bg'] === value}
        onOpen={() => edits.changeTheme({ ...emptyChatBackground(), chat_bg: value })}
      />
    ))}
  </Cards>
)

function BackgroundArtworkCards({ overrides, catalog, theme, edits }: ChoicesProps) {
  if (catalog.length === 0)
    return (
      <p role="status">
        Background images are unavailable right now. Your existing background is unchanged.
      </p>
    )
  const matchingArtworks = catalog.filter(({ id }) => id === theme.id)
  const otherArtworks = catalog.filter(({ id }) => id !== theme.id)
  return (
    <>
      <p>One artwork for each theme. Start with your theme’s match, or choose any image.</p>
      <Cards size="small">
        {[...matchingArtworks, ...otherArtworks].map((artwork) => (
          <Card
            key={artwork.id}
            className="qv-settings-swatch"
            picture={<img src={resolveAssetUrl(artwork.url)} alt="" loading="lazy" height="88" />}
            title={artwork.name}
            note={artwork.id === theme.id ? 'Matches your theme' : artwork.theme}
            selected={overrides['chat_bg'] === artwork.value}
            onOpen={() => edits.changeTheme(getArtworkBackgroundOverrides(artwork, overrides))}
          />
        ))}
      </Cards>
    </>
  )
}

const PhotoUpload = ({ photo }: ChoicesProps) => (
  <div className="qv-settings-photo">
    <p>
      Choose a family photo, a favorite place, or your own artwork. Start at 30% opacity for a soft
      watermark.
    </p>
    <SelectFilesButton
      accept="image/png,image/jpeg,image/webp"
      busy={photo.isStoring}
      onFiles={([image]) => image && photo.upload(image)}
    >
      {photo.isStoring ? 'Processing…' : 'Choose photo'}
    </SelectFilesButton>
    <p>
      <small>
        PNG, JPG, or WebP. Max 8 MB. Uploading applies the image immediately; save any further
        adjustments below.
      </small>
    </p>
  </div>
)

const CHOICES_BY_TYPE: Record<BackgroundType, { Choices: (props: ChoicesProps) => ReactNode }> = {
  theme: { Choices: ThemeDefaultInfo },
  flat: { Choices: SolidColorField },
  presets: { Choices: GradientCards },
  gradient: { Choices: CustomGradientFields },
  images: { Choices: BackgroundArtworkCards },
  upload: { Choices: PhotoUpload },
}

const POSITIONS = [
  { value: 'center', label: 'Center' },
  { value: 'center top', label: 'Top' },
  { value: 'center bottom', label: 'Bottom' },
  { value: 'left center', label: 'Left' },
  { value: 'right center', label: 'Right' },
]

const FITS = [
  { value: 'cover', label: 'Fill background (crop edges)' },
  { value: 'contain', label: 'Show whole image' },
  { value: 'tile', label: 'Repeat as a texture' },
]

function BackgroundImageSettings({ overrides, edits }: ChatBackgroundPickerProps) {
  const opacity = clampChatBackgroundOpacity(overrides['_chat_bg_opacity'])
  const changeBackgroundOpacity = (percent: number) =>
    edits.changeTheme({
      _chat_bg_opacity: String(Math.min(100, Math.max(0, Math.round(percent)))),
    })
  const fit =
    overrides['chat_bg_repeat'] === 'repeat' ? 'tile' : overrides['chat_bg_size'] || 'cover'
  return (
    <>
      <div className="qv-settings-opacity">
        <RangeField
          label="Background image opacity"
          min={0}
          max={100}
          format={(percent) => `${percent}%`}
          help="0% hides the image. 100% shows it fully. Text and buttons stay fully visible."
          value={opacity}
          onChange={changeBackgroundOpacity}
        />
        <NumberField
          label="Background image opacity percent"
          hideLabel
          required
          min={0}
          max={100}
          value={opacity}
          valueIfEmpty={opacity}
          onChange={changeBackgroundOpacity}
        />
      </div>
      <FieldGrid columns={2}>
        <SelectField
          label="Image position"
          options={POSITIONS}
          value={overrides['chat_bg_position'] || 'center'}
          onChange={(chat_bg_position) => edits.changeTheme({ chat_bg_position })}
        />
        <SelectField
          label="Image fit"
          options={FITS}
          value={fit}
          onChange={(size) =>
            edits.changeTheme(
              size === 'tile'
                ? { chat_bg_size: 'auto', chat_bg_repeat: 'repeat' }
                : { chat_bg_size: size, chat_bg_repeat: 'no-repeat' },
            )
          }
        />
      </FieldGrid>
    </>
  )
}

function ChatBackgroundPreview({ overrides, theme, assetBase, baseColor }: ChoicesProps) {
  const opacity = clampChatBackgroundOpacity(overrides['_chat_bg_opacity'])
  const style: CSSProperties = {
    backgroundColor: baseColor,
    backgroundImage: chatBackgroundLayers(theme.background, baseColor, opacity, assetBase),
    backgroundPosition: overrides['chat_bg_position'] || 'center',
    backgroundSize: overrides['chat_bg_size'] || 'cover',
    backgroundRepeat: overrides['chat_bg_repeat'] || 'no-repeat',
  }
  return (
    <figure
      className="qv-background-preview qv-shape-container"
      aria-label="Background preview"
      style={style}
    >
      <figcaption>Live preview</figcaption>
      <p data-side="user" className="qv-shape-bubble">
        Help me plan my day.
      </p>
      <p data-side="assistant" className="qv-shape-bubble">
        Let’s start with what matters most.
      </p>
    </figure>
  )
}
