/*
 * Maps each background type to the component that edits it, so a parent can look up the right
 * controls by type. Because the table is a full `Record`, adding a background type fails type
 * checking until it has a component here. Values flow in through `overrides`, and edits flow out
 * as patches to `formActions.changeTheme`. A photo goes through `photo.upload` instead, which
 * stores it at once.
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
  getPatchForImage,
  getPatchForPresetGradient,
  getPatchForSolidColor,
  GRADIENT_DIRECTIONS,
  type BackgroundType,
} from './background.ts'
import type { BackgroundOptionsProps } from './chatBackgroundProps.ts'

const ThemeDefaultInfo = ({ theme }: BackgroundOptionsProps) => (
  <p>Uses {theme.preset.name}’s original background. Changing themes updates it automatically.</p>
)

/**
 * Choosing a color sends the whole patch from `getPatchForSolidColor` rather than one field,
 * unlike the custom gradient below, where each control sends only the field that was edited.
 * `baseColor` is handed to `toHexRgb` as its second argument for the case that neither field holds
 * a color.
 */
const SolidColorField = ({ overrides, formActions, baseColor }: BackgroundOptionsProps) => (
  <ColorField
    label="Solid background color"
    // Some accounts have their solid color in `chat_bg`.
    value={toHexRgb(overrides['_chat_bg_flat'] ?? overrides['chat_bg'], baseColor)}
    onChange={(color) => formActions.changeTheme(getPatchForSolidColor(color))}
  />
)

// These fields don't set `_chat_bg_mode`, because selecting the type "Custom gradient" has done so.
const CustomGradientFields = ({ overrides, formActions, baseColor }: BackgroundOptionsProps) => (
  <FieldGrid columns={3}>
    <ColorField
      label="Gradient start color"
      value={toHexRgb(overrides['_chat_bg_gradient_start'], baseColor)}
      onChange={(color) => formActions.changeTheme({ _chat_bg_gradient_start: color })}
    />
    <ColorField
      label="Gradient end color"
      value={toHexRgb(overrides['_chat_bg_gradient_end'], '#100d1e')}
      onChange={(color) => formActions.changeTheme({ _chat_bg_gradient_end: color })}
    />
    <SelectField
      label="Gradient direction"
      options={GRADIENT_DIRECTIONS}
      value={(overrides['_chat_bg_gradient_direction'] ?? 'to bottom') as Direction}
      onChange={(direction) => formActions.changeTheme({ _chat_bg_gradient_direction: direction })}
    />
  </FieldGrid>
)

/**
 * Taken from the `value` of the listed directions, so the type and the options of the select field
 * can't drift apart.
 */
type Direction = (typeof GRADIENT_DIRECTIONS)[number]['value']

/**
 * The selection is found by comparing CSS strings, not names. If the CSS of a preset is edited,
 * accounts that stored the old string keep their gradient, but no card is marked as selected for
 * them.
 */
const PresetGradientCards = ({ overrides, formActions }: BackgroundOptionsProps) => (
  <Cards size="small">
    {CHAT_BACKGROUND_PRESETS.map(({ name, value }) => (
      <Card
        key={name}
        className="qv-settings-swatch"
        picture={<span style={{ background: value }} />}
        title={name}
        selected={overrides['chat_bg'] === value}
        onOpen={() => formActions.changeTheme(getPatchForPresetGradient(value))}
      />
    ))}
  </Cards>
)

/**
 * Each click passes the current `overrides` together with the image to `getPatchForImage`, whereas
 * a preset gradient needs only its own value. The selected card is the one whose `value` equals
 * `chat_bg`, independent of which image matches the theme.
 */
function BackgroundImageCards({ overrides, catalog, theme, formActions }: BackgroundOptionsProps) {
  // Returns early so that the introduction, which invites the user to choose an image, doesn't
  // appear above an empty grid.
  if (catalog.length === 0)
    return (
      <p role="status">
        Background images are unavailable right now. Your existing background is unchanged.
      </p>
    )
  // An image has the ID of the theme that it matches.
  const matchingImages = catalog.filter(({ id }) => id === theme.id)
  // Neither filter reorders its items. For a catalog of x, y, z and the theme z, the result is z,
  // x, y, and only z gets the note “Matches your theme”.
  const otherImages = catalog.filter(({ id }) => id !== theme.id)
  return (
    <>
      <p>One artwork for each theme. Start with your theme’s match, or choose any image.</p>
      <Cards size="small">
        {[...matchingImages, ...otherImages].map((image) => (
          <Card
            key={image.id}
            className="qv-settings-swatch"
            picture={<img src={resolveAssetUrl(image.url)} alt="" loading="lazy" height="88" />}
            title={image.name}
            note={image.id === theme.id ? 'Matches your theme' : image.theme}
            selected={overrides['chat_bg'] === image.value}
            onOpen={() => formActions.changeTheme(getPatchForImage(image, overrides))}
          />
        ))}
      </Cards>
    </>
  )
}

/**
 * `[image]` picks the first file, and the check before `photo.upload` covers a selection without
 * files. The button reacts to storing only, since `photo.busy` would also be true during a
 * removal.
 */
const PhotoUpload = ({ photo }: BackgroundOptionsProps) => (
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
export const OPTIONS_BY_TYPE: Record<BackgroundType, ComponentType<BackgroundOptionsProps>> = {
  theme: ThemeDefaultInfo,
  flat: SolidColorField,
  presets: PresetGradientCards,
  gradient: CustomGradientFields,
  images: BackgroundImageCards,
  upload: PhotoUpload,
}
