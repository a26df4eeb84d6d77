import type { BrandKit } from './brand.ts'

/**
 * A design as it is stored: pages of objects. The document is its own first page, so what takes a
 * page takes the document too.
 */
export interface CreativeDocument extends DesignPage {
  schema: typeof DOCUMENT_SCHEMA
  /** The further pages. */
  pages?: DesignPage[]
  brief: string
  notes: string
  company_id: number | null
  project_id: number | null
  bleed_mm?: number
  /** The kit as it was when it was applied. */
  brand?: BrandKit | null
  questionnaire?: Record<string, string>
  /** The design moves. */
  motion?: DesignMotion | null
  prototype?: PrototypeFlow | null
  mockup_file_id?: number | null
  /** A clickable page, made by the service: it opens among the mockups. */
  interactive?: Record<string, unknown>
}

export const DOCUMENT_SCHEMA = 'qv_creative_v1'

/** Lengths are pixels, 96 to an inch. Its first object lies at the back. */
export interface DesignPage {
  title: string
  width: number
  height: number
  background: string
  elements: DesignElement[]
  animation?: PageAnimation | null
  editor?: PageEditorSettings
}

export type DesignElement = TextElement | ImageElement | ShapeElement | PathElement

interface AnyElement {
  id: string
  name: string
  /** The upper left corner of the box before it is turned. */
  x: number
  y: number
  width: number
  height: number
  /** Degrees, clockwise about the middle. */
  rotation?: number
  /** From 0 to 1. */
  opacity?: number
  /** Protected from every change. */
  locked?: boolean
  /** Objects with the same one are selected and moved together. */
  group_id?: string
  /** "#rrggbb". Pictures keep theirs for the time after them. */
  fill: string
  /** False leaves shapes and closed paths hollow. */
  fill_enabled?: boolean
  border?: ElementBorder | null
  effects?: ElementEffect | null
  animation?: ItemAnimation | null
}

export interface TextElement extends AnyElement {
  type: 'text'
  text: string
  font?: string
  font_size?: number
  bold?: boolean
  italic?: boolean
  underline?: boolean
  /** Breaks lines at the width of the box, not only where the text does. */
  wrap?: boolean
  align?: 'left' | 'center' | 'right'
  /** A multiple of the font size. */
  line_height?: number
  letter_spacing?: number
  text_colors?: TextColorRun[]
  /** The lines as the service has broken them. They end with the next change of the object. */
  text_lines?: string[]
  text_overflow?: boolean
}

export interface ImageElement extends AnyElement {
  type: 'image'
  file_id?: number | null
  /** Drawn in place of the file's preview. */
  image?: ElementImage | null
  image_fit?: 'contain' | 'cover'
  /** Where the picture lies when it is larger than the box, from 0 to 1. */
  crop_x?: number
  crop_y?: number
  crop_zoom?: number
  radius?: number
  fill_gradient?: FillGradient | null
}

export interface ShapeElement extends AnyElement {
  type: 'rect' | 'ellipse'
  radius?: number
  fill_gradient?: FillGradient | null
}

export interface PathElement extends AnyElement {
  type: 'path'
  path: VectorPath
}

export interface ElementBorder {
  color: string
  width: number
  /** No gap is a solid line, a gap without a dash a dotted one. */
  dash: number
  gap: number
}

export interface ElementEffect {
  /** The last three are for texts. */
  kind: 'shadow' | 'glow' | 'outline' | 'hollow' | 'background'
  color: string
  /** From 0 to 1. */
  strength: number
  blur: number
  thickness: number
  offset_x: number
  offset_y: number
  padding: number
}

export interface FillGradient {
  type: 'linear' | 'radial'
  angle: number
  stops: GradientStop[]
}

/** Both from 0 to 1. */
export interface GradientStop {
  offset: number
  color: string
  opacity: number
}

export interface ElementImage {
  /** A data address, or that of included artwork. */
  data_uri: string
  name?: string
  width?: number
  height?: number
}

/** A place in the box of its object, from 0 to 1. */
export type PathPoint = [x: number, y: number]

export interface VectorPath {
  points: PathPoint[]
  /** What bends the line before and after each point. */
  handles?: (PathHandles | null)[]
  closed: boolean
  stroke: string
  stroke_width: number
  dash?: number
  gap?: number
}

export interface PathHandles {
  in: PathPoint
  out: PathPoint
}

/** Counted in code points; the end isn't part of it. */
export interface TextColorRun {
  start: number
  end: number
  color: string
}

export type MotionEffect =
  | 'none'
  | 'fade'
  | 'slide-left'
  | 'slide-right'
  | 'rise'
  | 'zoom'
  | 'bounce'
  | 'typewriter'

/** How an object moves in its scene. All but `still` and `custom` follows the page. */
export interface ItemAnimation {
  mode: 'inherit' | 'still' | 'custom'
  enter?: MotionEffect
  exit?: MotionEffect
  /** Seconds within the scene. */
  start?: number
  end?: number
  duration?: number
  easing?: 'linear' | 'ease-out' | 'ease-in-out'
  from?: MotionPose
  to?: MotionPose
}

/** What differs from where the object lies. */
export interface MotionPose {
  x?: number
  y?: number
  scale?: number
  rotation?: number
  opacity?: number
}

export interface PageAnimation {
  preset: 'none' | 'subtle' | 'editorial' | 'energetic'
  phase?: 'in' | 'out' | 'both'
  duration?: number
  stagger?: number
  /** The length of the scene. */
  seconds?: number
}

export interface DesignMotion {
  scene_seconds: number
  transition: 'fade' | 'slide' | 'cut'
  text_effect: 'rise' | 'fade' | 'none'
  photo_effect: 'zoom' | 'none'
}

/** Rulers and guides of a page. */
export interface PageEditorSettings {
  unit?: 'px' | 'in' | 'cm' | 'mm'
  rulers?: boolean
  show_guides?: boolean
  snap?: boolean
  guides_locked?: boolean
  guides?: PageGuide[]
}

export interface PageGuide {
  id: string
  /** "x" is an upright line. */
  axis: 'x' | 'y'
  position: number
}

/** Pages as screens that lead to one another. Pages are numbers: 0 is the document itself. */
export interface PrototypeFlow {
  /** The id of the first screen. */
  start: string
  screens: PrototypeScreen[]
  links: PrototypeLink[]
}

export interface PrototypeScreen {
  id: string
  name: string
  desktop: number
  tablet: number | null
  mobile: number | null
}

export interface PrototypeLink {
  screen: string
  page: number
  object_id: string
  target: string
  label: string
}

/** A design as the service has it. */
export interface CreativeDesign {
  id: number
  revision: number
  /** It has to be brought back before it is edited. */
  archived: boolean
  document: CreativeDocument
  revisions?: DesignRevisionEntry[]
}

export interface DesignRevisionEntry {
  revision: number
  created_at: string
}

/** An earlier state of a design. */
export interface DesignRevision {
  id: number
  revision: number
  document: CreativeDocument
}

/** A design in a list. */
export interface DesignSummary {
  id: number
  title: string
  revision: number
  company_id?: number | null
  project_id?: number | null
  updated_at?: string | null
  /** It holds a clickable page. */
  has_interactive?: boolean
}
