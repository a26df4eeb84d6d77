/*
 * Edits how a picture sits in its frame: its fit, its position and its zoom. The sliders are
 * generated from a table whose names are at once the changed properties and the undo steps. These
 * edits go through `onChange`, whereas replacing or removing the picture is left to the artwork
 * functions, which receive the object itself.
 */
import { Button, RangeField, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import type { ImageElement } from '../../document/records.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { replacePictureWithShape, openArtworkPicker } from '../session/artwork.ts'
import type { ControlProps } from './control.ts'

const FITS = [
  { value: 'contain', label: 'Show whole image' },
  { value: 'cover', label: 'Fill & crop' },
] as const

/**
 * `usual` is displayed if the object has no value of its own. The button that resets the crop
 * repeats these three numbers, so change them in both places.
 */
const SLIDERS = [
  { name: 'crop_x', label: 'Move picture left / right', min: 0, max: 1, usual: 0.5 },
  { name: 'crop_y', label: 'Move picture up / down', min: 0, max: 1, usual: 0.5 },
  { name: 'crop_zoom', label: 'Zoom picture', min: 1, max: 4, usual: 1 },
] as const

/**
 * Serves positions and zoom alike: 0.5 reads 50%, and a zoom of 1.25 reads 125%.
 */
const formatPercent = (fraction: number) => `${Math.round(fraction * 100)}%`

/** Controls that choose which part of a picture is visible in its frame. */
export function PictureCropControls({ object, disabled, onChange }: ControlProps<ImageElement>) {
  const { core } = useStudio()
  return (
    <>
      <SelectField
        label="Image fit"
        value={object.image_fit ?? 'contain'}
        disabled={disabled}
        onChange={(image_fit) => onChange({ image_fit })}
        options={FITS}
      />
      {SLIDERS.map(({ name, usual, ...slider }) => (
        <RangeField
          key={name}
          {...slider}
          step={0.01}
          format={formatPercent}
          value={object[name] ?? usual}
          disabled={disabled}
          onChange={(value) => onChange({ [name]: value }, { undoStep: name })}
        />
      ))}
      <Toolbar>
        <Button
          size="small"
          disabled={disabled}
          onClick={() => openArtworkPicker(core.design, object)}
        >
          Replace picture
        </Button>
        <Button
          size="small"
          disabled={disabled}
          onClick={() => onChange({ crop_x: 0.5, crop_y: 0.5, crop_zoom: 1 })}
        >
          Center picture / reset zoom
        </Button>
        <Button
          size="small"
          disabled={disabled}
          onClick={() => replacePictureWithShape(core, object)}
        >
          Remove picture · keep shape
        </Button>
      </Toolbar>
    </>
  )
}
