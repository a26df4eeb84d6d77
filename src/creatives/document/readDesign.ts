import { fieldsOf, flag, idOf, isFields, listOf, textOf, type Fields } from '../../lib/read.ts'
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
 * Reads a document from the service, a stored draft or a file. Valid and unknown fields stay
 * exactly as they are, because the whole document is sent back when it is saved. Only fields with
 * invalid values are replaced or removed.
 */
export function readCreativeDocument(value: unknown): CreativeDocument | null {
  const document = fieldsOf(value)
  if (document['schema'] !== DOCUMENT_SCHEMA || !Array.isArray(document['elements'])) return null
  const { pages, brand } = document
  return {
    ...readPage(fit(document, DOCUMENT_MEMBERS)),
    schema: DOCUMENT_SCHEMA,
    brief: textOf(document['brief']),
    notes: textOf(document['notes']),
    company_id: idOf(document['company_id']),
    project_id: idOf(document['project_id']),
    ...(pages !== undefined && { pages: listOf(pages).map(readPage) }),
    ...(isFields(brand) && { brand: readBrandKit(brand) }),
  }
}

export function readDesign(value: unknown): CreativeDesign | null {
  const design = fieldsOf(value)
  const revision = readRevision(design)
  if (!revision) return null
  const { revisions } = design
  return {
    ...design,
    ...revision,
    archived: flag(design['archived']),
    ...(revisions !== undefined && { revisions: listOf(revisions).flatMap(readRevisionEntry) }),
  } as CreativeDesign
}

/** Reads an earlier version of a design, or the current one without its history. */
export function readRevision(value: unknown): DesignRevision | null {
  const { id, revision, document } = fieldsOf(value)
  const stored = fieldsOf(document)
  // Clickable mockups may have no layout.
  const whole = { ...stored, elements: stored['elements'] ?? [] }
  const [known, read] = [idOf(id), readCreativeDocument(whole)]
  return known === null || !read
    ? null
    : { id: known, revision: Number(revision) || 0, document: read }
}

/** Reads the `designs` of a response with a list. */
export const readDesigns = (value: unknown): DesignSummary[] =>
  listOf(value).flatMap((entry) => {
    const design = fieldsOf(entry)
    const id = idOf(design['id'])
    if (!id) return []
    const title = textOf(design['title']) || 'Untitled design'
    const has_interactive = flag(design['has_interactive'])
    return { ...design, id, title, revision: Number(design['revision']) || 0, has_interactive }
  })

function readRevisionEntry(value: unknown): DesignRevisionEntry[] {
  const { revision, created_at } = fieldsOf(value)
  return idOf(revision) ? [{ revision: Number(revision), created_at: textOf(created_at) }] : []
}

function readPage(value: unknown): DesignPage {
  const page = fitParts(fit(fieldsOf(value), PAGE_MEMBERS), ['animation', 'motion'])
  const { editor } = page
  return {
    ...page,
    ...(isFields(editor) && { editor: fit(editor, EDITOR_MEMBERS) }),
    title: textOf(page['title']),
    width: sizeOf(page['width'], 1080),
    height: sizeOf(page['height'], 1080),
    background: textOf(page['background']) || '#ffffff',
    elements: listOf(page['elements']).filter(isFields).map(readElement),
  }
}

function readElement(value: Fields, index: number): DesignElement {
  const element = readLook(fit(value, ELEMENT_MEMBERS))
  const { type } = element
  return {
    ...element,
    id: textOf(element['id']) || `object-${index + 1}`,
    name: textOf(element['name']),
    x: numberOf(element['x']),
    y: numberOf(element['y']),
    width: sizeOf(element['width'], 1),
    height: sizeOf(element['height'], 1),
    fill: textOf(element['fill']) || '#243d39',
    ...(type === 'text' && { text: textOf(element['text']) }),
    ...(type === 'path' && { path: readPath(element['path']) }),
  } as DesignElement
}

/** Reads the optional fields that all types of objects can have. */
function readLook(value: Fields): Fields {
  const element = fitParts(value, ['border', 'effects', 'animation'])
  const { fill_gradient, animation } = element
  return {
    ...element,
    ...(isFields(animation) && { animation: fitParts(animation, ['from', 'to']) }),
    ...(isFields(fill_gradient) && { fill_gradient: readGradient(fill_gradient) }),
  }
}

const readGradient = (gradient: Fields): Fields => ({
  ...gradient,
  angle: numberOf(gradient['angle']),
  stops: listOf(gradient['stops']).map((value) => {
    const stop = fieldsOf(value)
    const { offset, color, opacity } = stop
    return {
      ...stop,
      offset: numberOf(offset),
      color: textOf(color) || '#ffffff',
      opacity: isNumber(opacity) ? opacity : 1,
    }
  }),
})

function readPath(value: unknown): Fields {
  const path = fit(fieldsOf(value), { dash: isNumber, gap: isNumber })
  const { handles } = path
  const points = listOf(path['points'])
  return {
    ...path,
    points: points.filter(isPoint),
    closed: path['closed'] === true,
    stroke: textOf(path['stroke']) || '#243d39',
    stroke_width: numberOf(path['stroke_width']),
    ...(handles !== undefined && {
      handles: listOf(handles)
        // If a point is invalid, its curve handles have to be removed, too.
        .filter((_, index) => isPoint(points[index]))
        .map(readHandles),
    }),
  }
}

function readHandles(value: unknown): unknown {
  const handles = fieldsOf(value)
  return isPoint(handles['in']) && isPoint(handles['out']) ? value : null
}

type Check = (value: unknown) => boolean

const isNumber: Check = (value) => Number.isFinite(value)
const isText: Check = (value) => typeof value === 'string'
const isFlag: Check = (value) => typeof value === 'boolean'
const isRecord: Check = (value) => value === null || isFields(value)
const isPoint: Check = (value) =>
  Array.isArray(value) && value.length === 2 && value.every(isNumber)
const isListOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check)
const isGradient: Check = (value) => value === null || isListOf(isFields)(fieldsOf(value)['stops'])
const isGuide: Check = (value) => {
  const { id, axis, position } = fieldsOf(value)
  return isText(id) && (axis === 'x' || axis === 'y') && isNumber(position)
}
const isFlow: Check = (value) => {
  const { screens, links } = fieldsOf(value)
  return value === null || (Array.isArray(screens) && Array.isArray(links))
}

/** Optional fields, each with a check for its value. */
const DOCUMENT_MEMBERS: Record<string, Check> = {
  bleed_mm: isNumber,
  brand: isRecord,
  questionnaire: isFields,
  motion: isRecord,
  prototype: isFlow,
  interactive: isFields,
}

const PAGE_MEMBERS: Record<string, Check> = { animation: isRecord, editor: isFields }

const EDITOR_MEMBERS: Record<string, Check> = {
  ...Object.fromEntries(
    ['rulers', 'show_guides', 'snap', 'guides_locked'].map((name) => [name, isFlag]),
  ),
  unit: (value) => value === 'px' || value === 'in' || value === 'cm' || value === 'mm',
  guides: isListOf(isGuide),
}

const ELEMENT_MEMBERS: Record<string, Check> = {
  ...Object.fromEntries(
    [
      ...['rotation', 'opacity', 'font_size', 'line_height', 'letter_spacing'],
      ...['crop_x', 'crop_y', 'crop_zoom', 'radius'],
    ].map((name) => [name, isNumber]),
  ),
  ...Object.fromEntries(['locked', 'fill_enabled', 'bold'].map((name) => [name, isFlag])),
  font: isText,
  group_id: isText,
  text_colors: isListOf(isFields),
  text_lines: isListOf(isText),
  fill_gradient: isGradient,
  border: isRecord,
  effects: isRecord,
  animation: isRecord,
  image: isRecord,
}

/**
 * Optional fields of borders, effects, animations and their start and end positions. Missing ones
 * have defaults.
 */
const PART_MEMBERS: Record<string, Check> = {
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
  from: isFields,
  to: isFields,
}

function fitParts(record: Fields, names: readonly string[]): Fields {
  const parts = names.flatMap((name) => {
    const part = record[name]
    return isFields(part) ? [[name, fit(part, PART_MEMBERS)] as const] : []
  })
  return { ...record, ...Object.fromEntries(parts) }
}

/** Removes fields with invalid values. */
function fit(record: Fields, members: Record<string, Check>): Fields {
  const isUnfit = ([name, value]: [string, unknown]) => members[name]?.(value) === false
  const entries = Object.entries(record)
  return entries.some(isUnfit)
    ? Object.fromEntries(entries.filter((entry) => !isUnfit(entry)))
    : record
}

const numberOf = (value: unknown): number => (isNumber(value) ? Number(value) : 0)
const sizeOf = (value: unknown, usual: number): number => numberOf(value) || usual
