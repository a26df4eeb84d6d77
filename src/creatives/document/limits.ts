/** Limits of a design. The service rejects anything above them. */
export const LIMITS = {
  /** Maximum number of pages, including the first one, which is the document itself. */
  pages: 12,
  elements: 80,
  guides: 64,
  screens: 12,
  pathPoints: 256,
  /** Limits of animated designs: the number of scenes, and their total duration in seconds. */
  scenes: 6,
  seconds: 30,
  title: 190,
  layerName: 120,
  text: 4000,
  notes: 12_000,
} as const

/** The allowed range of each number in a design. */
export const RANGES = {
  position: [-4096, 8192],
  size: [1, 8192],
  pageSize: [32, 4096],
  rotation: [-360, 360],
  fontSize: [5, 400],
  lineHeight: [0.5, 3],
  letterSpacing: [-10, 50],
  radius: [0, 4096],
  stroke: [0, 40],
  dash: [0, 200],
  blur: [0, 40],
  thickness: [0, 20],
  padding: [0, 100],
  offset: [-100, 100],
  cropZoom: [1, 4],
  bleed: [0, 10],
  guide: [0, 8192],
  poseOffset: [-4096, 4096],
} as const satisfies Record<string, readonly [least: number, most: number]>
