/*
 * Edits the choices that apply to the next generated 3D model: how closely to follow the
 * reference, how tall the object is, which file format to deliver and how much detail to keep. The
 * controls read and write the design brief of the draft through `usePrototypeBriefField`, so the
 * component takes no props and holds no state of its own. No control here starts a generation.
 */
import { HelpTrigger, HintText, RadioField, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import { usePrototypeBriefField } from '../usePrototype.ts'
import { PrintSizeField } from './PrintSizeField.tsx'

/**
 * With `as const`, the values here and in the two lists below keep literal types such as `'match'`
 * instead of `string`, so the type checker can tell a valid option from a misspelled one.
 */
const MATCHING = [
  { value: 'match', label: 'Match this object closely' },
  { value: 'adapt', label: 'Make the changes in my brief' },
  { value: 'inspiration', label: 'Use it as inspiration' },
] as const
const FORMATS = [
  { value: 'stl', label: 'STL — for 3D printing' },
  { value: 'glb', label: 'GLB — textured color model' },
  { value: 'both', label: 'Both — print file + color model' },
] as const
const DETAIL = [
  { value: 'draft', label: 'Draft model', help: 'Smaller file · reduced surface detail' },
  { value: 'high', label: 'High detail', help: 'Finer surfaces · larger file' },
] as const

/** Settings for the next 3D model, such as its size and file format. */
export function MeshGenerationOptions() {
  // These defaults replace only `undefined` and are displayed, not stored. With none of the three
  // fields set, the form shows `match`, `stl` and `draft`, while the brief stays as it is until a
  // setter runs.
  const [matching = 'match', setMatching] = usePrototypeBriefField('reference_mode')
  // An unset format counts as `stl`, so the color hint below appears only for `glb` and `both`.
  const [format = 'stl', setFormat] = usePrototypeBriefField('output_format')
  // Older prototypes can lack this field and rely on `draft` here. Another default would show them
  // a setting that nobody chose.
  const [quality = 'draft', setQuality] = usePrototypeBriefField('mesh_quality')
  return (
    <>
      <SelectField
        label="Use this reference"
        aria-label="3D reference matching"
        value={matching}
        options={MATCHING}
        onChange={setMatching}
      />
      <PrintSizeField
        name="target_height_mm"
        label="Object height (mm)"
        placeholder="For example: 100"
        beside={
          <HelpTrigger title="Object height & scale">
            <p>
              This is the height of the whole object, not your printer’s build space. Its width,
              depth and details scale with it. It doesn’t set exact holes, clearances or fit.
            </p>
          </HelpTrigger>
        }
      />
      <SelectField
        label="Download format"
        aria-label="Model download format"
        value={format}
        options={FORMATS}
        onChange={setFormat}
      />
      {format !== 'stl' && <HintText>Your GLB download includes color.</HintText>}
      <RadioField label="Model detail" value={quality} options={DETAIL} onChange={setQuality} />
      <Toolbar>
        <HelpTrigger title="Choosing model detail" buttonText="Learn more">
          <p>
            Draft models have about 200,000 triangles. High detail keeps the full mesh, but the file
            is larger and takes longer to load. Your choice applies to the next model you create.
            New prototypes start with high detail. Older ones use draft until you change them.
          </p>
          <p>
            STL files store shape, not color. If you need details that depend on color, choose GLB
            or both. The preview shows the STL without color, and print repairs apply to the STL,
            not the GLB.
          </p>
        </HelpTrigger>
      </Toolbar>
    </>
  )
}
