import {
  toObjectOrEmpty,
  flag,
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../lib/read.ts'
import { readBrandKit } from './readBrandKit.ts'
import {
  DOCUMENT_SCHEMA,
  type CreativeDesign,
  type CreativeDocument,
  type DesignElement,
  type DesignPage,
  type DesignRevision,
  type DesignRevisionEntry,
  type DesignSummary,
} from './records.ts'

/**
 * Reads the document of a design from the service, a stored draft or a file. Valid and unknown
 * fields stay exactly as they are, because the whole document is sent back when it is saved. Only
 * invalid values are replaced or removed.
 */
export function readCreativeDocument(value: unknown): CreativeDocument | null {
  const document = toObjectOrEmpty(value)
  if (document['schema'] !== DOCUMENT_SCHEMA || !Array.isArray(document['elements'])) return null
  const { pages, brand } = document
  return {
    ...readDesignPage(removeInvalidFields(document, DOCUMENT_CHECKS)),
    schema: DOCUMENT_SCHEMA,
    brief: toTextOrEmpty(document['brief']),
    notes: toTextOrEmpty(document['notes']),
    company_id: parseNumericId(document['company_id']),
    project_id: parseNumericId(document['project_id']),
    ...(pages !== undefined && { pages: toArrayOrEmpty(pages).map(readDesignPage) }),
    ...(isObjectWithFields(brand) && { brand: readBrandKit(brand) }),
  }
}

export function readDesign(value: unknown): CreativeDesign | null {
  const design = toObjectOrEmpty(value)
  const revision = readDesignRevision(design)
  if (!revision) return null
  const { revisions } = design
  return {
    ...design,
    ...revision,
    archived: flag(design['archived']),
    ...(revisions !== undefined && {
      revisions: toArrayOrEmpty(revisions).flatMap(readRevisionEntryOrEmptyList),
    }),
  } as CreativeDesign
}

/** Reads one version of a design from a response. */
export function readDesignRevision(value: unknown): DesignRevision | null {
  const { id, revision, document } = toObjectOrEmpty(value)
  const stored = toObjectOrEmpty(document)
  // Clickable mockups may have no `elements`, but `readCreativeDocument` requires them.
  const withElements = { ...stored, elements: stored['elements'] ?? [] }
  const [designId, read] = [parseNumericId(id), readCreativeDocument(withElements)]
  return designId === null || !read
    ? null
    : { id: designId, revision: Number(revision) || 0, document: read }
}

/** Reads the list of designs from a response. Entries without a valid ID are left out. */
export const readDesignSummaries = (value: unknown): DesignSummary[] =>
  toArrayOrEmpty(value).flatMap((entry) => {
    const design = toObjectOrEmpty(entry)
    const id = parseNumericId(design['id'])
    if (!id) return []
    const title = toTextOrEmpty(design['title']) || 'Untitled design'
    const has_interactive = flag(design['has_interactive'])
    return { ...design, id, title, revision: Number(design['revision']) || 0, has_interactive }
  })

function readRevisionEntryOrEmptyList(value: unknown): DesignRevisionEntry[] {
  const { revision, created_at } = toObjectOrEmpty(value)
  return parseNumericId(revision)
    ? [{ revision: Number(revision), created_at: toTextOrEmpty(created_at) }]
    : []
}

function readDesignPage(value: unknown): DesignPage {
  const page = removeInvalidNestedFields(removeInvalidFields(toObjectOrEmpty(value), PAGE_CHECKS), [
    'animation',
    'motion',
  ])
  const { editor } = page
  return {
    ...page,
    ...(isObjectWithFields(editor) && { editor: removeInvalidFields(editor, EDITOR_CHECKS) }),
    title: toTextOrEmpty(page['title']),
    width: toNonzeroNumberOrFallback(page['width'], 1080),
    height: toNonzeroNumberOrFallback(page['height'], 1080),
    background: toTextOrEmpty(page['background']) || '#ffffff',
    elements: toArrayOrEmpty(page['elements']).filter(isObjectWithFields).map(readDesignElement),
  }
}

function readDesignElement(value: Fields, index: number): DesignElement {
  const element = readCommonElementFields(removeInvalidFields(value, ELEMENT_CHECKS))
  const { type } = element
  return {
    ...element,
    id: toTextOrEmpty(element['id']) || `object-${index + 1}`,
    name: toTextOrEmpty(element['name']),
    x: toNumberOrZero(element['x']),
    y: toNumberOrZero(element['y']),
    width: toNonzeroNumberOrFallback(element['width'], 1),
    height: toNonzeroNumberOrFallback(element['height'], 1),
    fill: toTextOrEmpty(element['fill']) || '#243d39',
    ...(type === 'text' && { text: toTextOrEmpty(element['text']) }),
    ...(type === 'path' && { path: readVectorPath(element['path']) }),
  } as DesignElement
}

/** Reads the optional fields that all types of objects in a design can have. */
function readCommonElementFields(value: Fields): Fields {
  const element = removeInvalidNestedFields(value, ['border', 'effects', 'animation'])
  const { fill_gradient, animation } = element
  return {
    ...element,
    ...(isObjectWithFields(animation) && {
      animation: removeInvalidNestedFields(animation, ['from', 'to']),
    }),
    ...(isObjectWithFields(fill_gradient) && { fill_gradient: readGradient(fill_gradient) }),
  }
}

const readGradient = (gradient: Fields): Fields => ({
  ...gradient,
  angle: toNumberOrZero(gradient['angle']),
  stops: toArrayOrEmpty(gradient['stops']).map((value) => {
    const stop = toObjectOrEmpty(value)
    const { offset, color, opacity } = stop
    return {
      ...stop,
      offset: toNumberOrZero(offset),
      color: toTextOrEmpty(color) || '#ffffff',
      opacity: isNumber(opacity) ? opacity : 1,
    }
  }),
})

function readVectorPath(value: unknown): Fields {
  const path = removeInvalidFields(toObjectOrEmpty(value), { dash: isNumber, gap: isNumber })
  const { handles } = path
  const points = toArrayOrEmpty(path['points'])
  return {
    ...path,
    points: points.filter(isPoint),
    closed: path['closed'] === true,
    stroke: toTextOrEmpty(path['stroke']) || '#243d39',
    stroke_width: toNumberOrZero(path['stroke_width']),
    ...(handles !== undefined && {
      handles: toArrayOrEmpty(handles)
        // If a point of a path is invalid, its curve handles have to be removed, too.
        .filter((_, index) => isPoint(points[index]))
        .map(readPathHandles),
    }),
  }
}

function readPathHandles(value: unknown): unknown {
  const handles = toObjectOrEmpty(value)
  return isPoint(handles['in']) && isPoint(handles['out']) ? value : null
}

type Check = (value: unknown) => boolean

const isNumber: Check = (value) => Number.isFinite(value)
const isText: Check = (value) => typeof value === 'string'
const isFlag: Check = (value) => typeof value === 'boolean'
const isRecord: Check = (value) => value === null || isObjectWithFields(value)
const isPoint: Check = (value) =>
  Array.isArray(value) && value.length === 2 && value.every(isNumber)
const isListOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check)
const isGradient: Check = (value) =>
  value === null || isListOf(isObjectWithFields)(toObjectOrEmpty(value)['stops'])
const isGuide: Check = (value) => {
  const { id, axis, position } = toObjectOrEmpty(value)
  return isText(id) && (axis === 'x' || axis === 'y') && isNumber(position)
}
const isFlow: Check = (value) => {
  const { screens, links } = toObjectOrEmpty(value)
  return value === null || (Array.isArray(screens) && Array.isArray(links))
}

/** Type checks for the optional fields of a design's document. */
const DOCUMENT_CHECKS: Record<string, Check> = {
  bleed_mm: isNumber,
  brand: isRecord,
  questionnaire: isObjectWithFields,
  motion: isRecord,
  prototype: isFlow,
  interactive: isObjectWithFields,
}

const PAGE_CHECKS: Record<string, Check> = { animation: isRecord, editor: isObjectWithFields }

const EDITOR_CHECKS: Record<string, Check> = {
  ...Object.fromEntries(
    ['rulers', 'show_guides', 'snap', 'guides_locked'].map((name) => [name, isFlag]),
  ),
  unit: (value) => value === 'px' || value === 'in' || value === 'cm' || value === 'mm',
  guides: isListOf(isGuide),
}

const ELEMENT_CHECKS: Record<string, Check> = {
  ...Object.fromEntries(
    [
      ...['rotation', 'opacity', 'font_size', 'line_height', 'letter_spacing'],
      ...['crop_x', 'crop_y', 'crop_zoom', 'radius'],
    ].map((name) => [name, isNumber]),
  ),
  ...Object.fromEntries(['locked', 'fill_enabled', 'bold'].map((name) => [name, isFlag])),
  font: isText,
  group_id: isText,
  text_colors: isListOf(isObjectWithFields),
  text_lines: isListOf(isText),
  fill_gradient: isGradient,
  border: isRecord,
  effects: isRecord,
  animation: isRecord,
  image: isRecord,
}

/**
 * Type checks for the optional fields of borders, effects and animations. Missing fields have
 * defaults.
 */
const PART_CHECKS: Record<string, Check> = {
  ...Object.fromEntries(
    [
      ...['width', 'dash', 'gap', 'strength', 'blur', 'thickness', 'offset_x', 'offset_y'],
      ...['padding', 'start', 'end', 'duration', 'stagger', 'seconds', 'scene_seconds'],
      ...['x', 'y', 'scale', 'rotation', 'opacity'],
    ].map((name) => [name, isNumber]),
  ),
  ...Object.fromEntries(
    ['color', 'enter', 'exit', 'easing', 'preset', 'phase'].map((name) => [name, isText]),
  ),
  from: isObjectWithFields,
  to: isObjectWithFields,
}

function removeInvalidNestedFields(record: Fields, names: readonly string[]): Fields {
  const parts = names.flatMap((name) => {
    const part = record[name]
    return isObjectWithFields(part) ? [[name, removeInvalidFields(part, PART_CHECKS)] as const] : []
  })
  return { ...record, ...Object.fromEntries(parts) }
}

/** Removes the fields whose values fail their check. */
function removeInvalidFields(record: Fields, checks: Record<string, Check>): Fields {
  const hasInvalidValue = ([name, value]: [string, unknown]) => checks[name]?.(value) === false
  const entries = Object.entries(record)
  return entries.some(hasInvalidValue)
    ? Object.fromEntries(entries.filter((entry) => !hasInvalidValue(entry)))
    : record
}

const toNumberOrZero = (value: unknown): number => (isNumber(value) ? Number(value) : 0)
const toNonzeroNumberOrFallback = (value: unknown, fallback: number): number =>
  toNumberOrZero(value) || fallback
