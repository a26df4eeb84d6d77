/*
 * Renders the controls for choosing a chat background: one component per background type, gathered
 * in a lookup table keyed by that type. The components keep no state of their own. They work out
 * the current value or the selected card from `overrides` and send each edit to
 * `edits.changeTheme`. The photo upload is the exception, because it hands the file to
 * `photo.upload` and edits no theme values itself.
 */
import type { ComponentType } from 'react'
import {
  Card,
  Cards,
  ColorField,
  FieldGrid,
  SelectFilesButton,
  SelectField,
} from '../../../kit/ui/index.ts'
import { toHexRgb } from '../../../lib/colors.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import {
  CHAT_BACKGROUND_PRESETS,
  getArtworkBackgroundOverrides,
  getPresetOverrides,
  getSolidColorOverrides,
  GRADIENT_DIRECTIONS,
  type BackgroundType,
} from './background.ts'
import type { ChoicesProps } from './chatBackgroundProps.ts'

// `chat_bg` contains a ready-made gradient or an image as CSS. The fields that begin with `_chat_bg_`
// contain a solid color, a custom gradient, or the opacity of an image. Selecting a ready-made
// gradient or an image replaces all of them. Editing a custom gradient only changes that value.

const ThemeDefaultInfo = ({ theme }: ChoicesProps) => (
  <p>Uses {theme.preset.name}’s original background. Changing themes updates it automatically.</p>
)

/**
 * `_chat_bg_flat` takes precedence, and `chat_bg` is read only when the former is null or
 * undefined. If `_chat_bg_flat` is missing and `chat_bg` is `#223344`, the field shows the result
 * of `toHexRgb('#223344', baseColor)`.
 */
const SolidColorField = ({ overrides, edits, baseColor }: ChoicesProps) => (
  <ColorField
    label="Solid background color"
    // Some accounts have their solid color in `chat_bg`.
    value={toHexRgb(overrides['_chat_bg_flat'] ?? overrides['chat_bg'], baseColor)}
    onChange={(color) => edits.changeTheme(getSolidColorOverrides(color))}
  />
)

// These fields don't set `_chat_bg_mode`, because selecting the type "Custom gradient" has done so.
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

/**
 * Derived from the list of directions, so it follows the options that the select field offers. The
 * cast to this type in the gradient fields has no effect at runtime: a stored string is passed on
 * unchanged.
 */
type Direction = (typeof GRADIENT_DIRECTIONS)[number]['value']

/**
 * A card counts as selected only if `chat_bg` equals the CSS of its preset character for
 * character. A custom gradient that merely looks the same selects no card. The names serve as
 * React keys, so they must be unique among the presets.
 */
const GradientCards = ({ overrides, edits }: ChoicesProps) => (
  <Cards size="small">
    {CHAT_BACKGROUND_PRESETS.map(({ name, value }) => (
      <Card
        key={name}
        className="qv-settings-swatch"
        picture={<span style={{ background: value }} />}
        title={name}
        selected={overrides['chat_bg'] === value}
        onOpen={() => edits.changeTheme(getPresetOverrides(value))}
      />
    ))}
  </Cards>
)

function BackgroundArtworkCards({ overrides, catalog, theme, edits }: ChoicesProps) {
  // Without a catalog there is nothing to choose, and no theme change is sent. An image that is
  // already in `chat_bg` therefore stays there.
  if (catalog.length === 0)
    return (
      <p role="status">
        Background images are unavailable right now. Your existing background is unchanged.
      </p>
    )
  // Artworks and themes are matched by ID. With the catalog IDs a, b, c and the theme b, the cards
  // appear as b, a, c. If no artwork matches, the catalog order is kept.
  const matchingArtworks = catalog.filter(({ id }) => id === theme.id)
  // This condition is the exact opposite of the one above, so joining the two lists shows each
  // artwork once.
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

/**
 * Takes only the first of the selected files; an empty selection gives undefined and uploads
 * nothing. The label depends on `isStoring` rather than `busy`, so it doesn't say “Processing…”
 * while a background is being removed.
 */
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

/** The options for each type of background. */
export const CHOICES_BY_TYPE: Record<BackgroundType, ComponentType<ChoicesProps>> = {
  theme: ThemeDefaultInfo,
  flat: SolidColorField,
  presets: GradientCards,
  gradient: CustomGradientFields,
  images: BackgroundArtworkCards,
  upload: PhotoUpload,
}
