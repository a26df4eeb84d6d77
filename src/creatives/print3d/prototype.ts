import {
  toObjectOrEmpty,
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
} from '../../lib/read.ts'
import type { VideoReference } from '../references/records.ts'

export type Units = 'mm' | 'in'
export type ShapeKey = keyof typeof CAD_SHAPES

/**
 * An object for 3D printing, as the user has described it. It has one of three forms:
 * - a 3D model, if there is a `mesh_file_id`
 * - otherwise, only the description, if `model_mode` is "concept"
 * - otherwise, a simple shape: `shape` with its `parameters`
 */
export interface Prototype {
  schema: 'qv_creative_cad_v1'
  title: string
  /** The kind of simple shape, such as a box. The other two forms ignore it. */
  shape: ShapeKey
  /** The units of the sizes in `parameters`. For a 3D model, the units of its coordinates. */
  units: Units
  parameters: Readonly<Record<string, number>>
  notes: string
  company_id: number | null
  project_id: number | null
  /** File ID of the 3D model, which is a stored STL file. */
  mesh_file_id?: number | null
  design_brief: PrototypeBrief
  references: readonly VideoReference[]
}

/** What the user wants the printed object to be. All fields are optional. */
export type PrototypeBrief = Partial<
  Record<(typeof CAD_BRIEF_FIELDS)[number]['key'] | (typeof OTHER_TEXT_FIELDS)[number], string>
> & {
  /**
   * "concept" means that the prototype only consists of a description until a 3D model exists. With
   * any other value, it has a simple shape, such as a box.
   */
  model_mode?: 'concept' | 'simple'
  reference_mode?: 'match' | 'adapt' | 'inspiration'
  mesh_quality?: 'draft' | 'high'
  output_format?: 'stl' | 'glb' | 'both'
  /** Height that the object should have when a model of it is created. */
  target_height_mm?: number | null
  /** File ID of the picture from which the 3D model is created. */
  reference_file_id?: number | null
  object_type?: '' | 'part' | 'figure' | 'building' | 'other'
  build_width_mm?: number | null
  build_depth_mm?: number | null
  build_height_mm?: number | null
  /** Height to which a finished model is scaled for printing. */
  scale_height_mm?: number | null
  glb_file_id?: number | null
}

/** The simple shapes that can be printed, with their default sizes in millimeters. */
export const CAD_SHAPES = {
  box: { label: 'Block', parameters: { width: 40, depth: 30, height: 20 } },
  cylinder: { label: 'Cylinder', parameters: { diameter: 30, height: 20, segments: 64 } },
  tube: { label: 'Tube / spacer', parameters: { diameter: 30, height: 20, wall: 2, segments: 64 } },
  tray: { label: 'Open tray', parameters: { width: 80, depth: 60, height: 25, wall: 2 } },
  bracket: { label: 'L bracket', parameters: { width: 40, depth: 30, height: 40, wall: 3 } },
} as const

export const CAD_BRIEF_FIELDS = [
  {
    key: 'purpose',
    label: 'What is it for, and who will use it?',
    limit: 2000,
    hint: 'For example: our installers will use it to attach downspouts to brick walls',
  },
  {
    key: 'description',
    label: 'Describe the object and how it should work',
    limit: 4000,
    hint: 'For example: a clip that snaps around a 60 mm pipe',
  },
  {
    key: 'placement',
    label: 'Where does it go?',
    limit: 2000,
    hint: 'For example: outdoors, under the eaves, in full sun',
  },
  {
    key: 'connections',
    label: 'Does it connect to another part?',
    limit: 2000,
    hint: 'For example: two M5 screws, 40 mm apart',
  },
  {
    key: 'fit',
    label: 'Fit, clearance and measurements to confirm',
    limit: 2000,
    hint: 'For example: the pipe measures 60.2 mm; leave a 0.3 mm gap',
  },
  {
    key: 'constraints',
    label: 'Other requirements',
    limit: 2000,
    hint: 'For example: no supports, prints in under two hours',
  },
] as const

const OTHER_TEXT_FIELDS = [
  'model_scale',
  'detail_notes',
  'revision_notes',
  'printer',
  'slicer',
  'material',
] as const

/** Fields of the design brief that are stored as text, including those with fixed choices. */
const TEXT_FIELDS: readonly string[] = [
  ...CAD_BRIEF_FIELDS.map(({ key }) => key),
  ...OTHER_TEXT_FIELDS,
  ...['model_mode', 'reference_mode', 'mesh_quality', 'output_format', 'object_type'],
]

/**
 * Fields that define the shape of a prototype together. When the user's changes are merged with
 * those of others, all of these fields are taken from the same version.
 */
export const SHAPE_FIELDS = [
  'shape',
  'units',
  'parameters',
  'mesh_file_id',
  'design_brief.model_mode',
  'design_brief.scale_height_mm',
  'design_brief.glb_file_id',
]

export const MAX_NOTES = 12_000

/**
 * The smallest and the largest size of an object that can be created and printed, in millimeters.
 */
export const SIZE = { min: 0.1, max: 2000 }

export const isPrintableSize = (size: number | null | undefined): size is number =>
  typeof size === 'number' && size >= SIZE.min && size <= SIZE.max

/** Creates a new prototype. The service's name for prototypes is "cad". */
export function newCadDocument(shape: ShapeKey = 'box'): Prototype {
  return {
    schema: 'qv_creative_cad_v1',
    title: 'Untitled prototype',
    shape,
    units: 'mm',
    parameters: { ...CAD_SHAPES[shape].parameters },
    notes: '',
    company_id: null,
    project_id: null,
    design_brief: {
      model_mode: 'concept',
      reference_mode: 'match',
      mesh_quality: 'high',
      output_format: 'stl',
    },
    references: [],
  }
}

/**
 * Reads the stored design brief of a prototype. Leaves out texts with invalid values, so that the
 * defaults apply.
 */
const readBriefWithoutInvalidTexts = (stored: unknown) =>
  Object.fromEntries(
    Object.entries(toObjectOrEmpty(stored)).filter(
      ([name, value]) => typeof value === 'string' || !TEXT_FIELDS.includes(name),
    ),
  )

/** Adds missing fields to a stored prototype. All other fields stay as they are. */
export function normalizeCadDocument(data: object): Prototype {
  const stored = data as Partial<Prototype>
  return {
    ...stored,
    title: toTextOrEmpty(stored.title),
    notes: toTextOrEmpty(stored.notes),
    company_id: parseNumericId(stored.company_id),
    project_id: parseNumericId(stored.project_id),
    parameters: Object.fromEntries(
      Object.entries(toObjectOrEmpty(stored.parameters)).map(([name, size]) => [
        name,
        Number(size) || 0,
      ]),
    ),
    design_brief: readBriefWithoutInvalidTexts(stored.design_brief),
    references: toArrayOrEmpty<VideoReference>(stored.references).filter((each) =>
      isObjectWithFields(each),
    ),
  } as Prototype
}

/**
 * Returns whether the prototype is only a description, with neither a 3D model nor a simple shape.
 */
export const isConceptWithoutModel = ({ mesh_file_id, design_brief }: Prototype): boolean =>
  !mesh_file_id && design_brief.model_mode === 'concept'

/** Returns the file ID of the source picture, from which the 3D model is created. */
export const getSourcePictureId = ({ design_brief }: Prototype): number | null =>
  parseNumericId(design_brief.reference_file_id)

/** Selects the source picture, and how closely the 3D model has to match it. */
export const selectSourcePicture = (
  prototype: Prototype,
  fileId: number,
  reference_mode: NonNullable<PrototypeBrief['reference_mode']>,
): Prototype => ({
  ...prototype,
  design_brief: {
    ...prototype.design_brief,
    reference_file_id: fileId,
    reference_mode,
    model_mode: 'concept',
  },
})

const MM_PER_INCH = 25.4

const scaleShapeParameters = (parameters: Prototype['parameters'], factor: number) =>
  Object.fromEntries(
    Object.entries(parameters).map(([name, size]) => [
      name,
      name === 'segments' ? size : size * factor,
    ]),
  )

/**
 * Changes the units of a 3D prototype. The sizes of a simple shape are converted. The coordinates
 * of a 3D model stay the same and are then interpreted in the new units.
 */
export function convertPrototypeUnits(prototype: Prototype, units: Units): Prototype {
  const { parameters, mesh_file_id } = prototype
  if (units === prototype.units || mesh_file_id) return { ...prototype, units }
  const factor = units === 'mm' ? MM_PER_INCH : 1 / MM_PER_INCH
  return { ...prototype, units, parameters: scaleShapeParameters(parameters, factor) }
}

export function changePrototypeShape(prototype: Prototype, shape: ShapeKey): Prototype {
  const { parameters } = CAD_SHAPES[shape]
  const factor = prototype.units === 'in' ? 1 / MM_PER_INCH : 1
  return { ...prototype, shape, parameters: scaleShapeParameters(parameters, factor) }
}

/** Removes the 3D model from the prototype. Its file stays in My Files. */
export const removePrototypeModel = (prototype: Prototype): Prototype => ({
  ...prototype,
  mesh_file_id: null,
  design_brief: {
    ...prototype.design_brief,
    model_mode: 'simple',
    scale_height_mm: null,
    glb_file_id: null,
  },
})
