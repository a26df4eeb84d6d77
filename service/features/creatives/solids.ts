type Point = readonly [x: number, y: number, z: number]
type Corner = readonly [x: number, y: number]
export type Solid = readonly (readonly [Point, Point, Point])[]

const createQuad = (a: Point, b: Point, c: Point, d: Point): Solid => [
  [a, b, c],
  [a, c, d],
]

/**
 * Returns the edges of an outline, by pairing each corner with the next one, and the last corner
 * with the first.
 */
const pairWithNext = <Item>(items: readonly Item[]) =>
  items.map((item, index) => [item, items[(index + 1) % items.length]!] as const)

const toPoint3d = (z: number, [x, y]: Corner): Point => [x, y, z]

/** Fills an outline with triangles. All corners must be visible from the first one. */
const createHorizontalFace = (outline: readonly Corner[], z: number, facesUp: boolean): Solid =>
  outline.slice(1, -1).map((corner, index) => {
    const [a, b, c] = [outline[0]!, corner, outline[index + 2]!].map((each) =>
      toPoint3d(z, each),
    ) as [Point, Point, Point]
    return facesUp ? [a, b, c] : [a, c, b]
  })

const createSideFaces = (outline: readonly Corner[], bottomZ: number, topZ: number): Solid =>
  pairWithNext(outline).flatMap(([current, next]) =>
    createQuad(
      toPoint3d(bottomZ, current),
      toPoint3d(bottomZ, next),
      toPoint3d(topZ, next),
      toPoint3d(topZ, current),
    ),
  )

const flipFaces = (solid: Solid): Solid => solid.map(([a, b, c]) => [a, c, b])

/**
 * Creates the flat surface between an outer and an inner outline. Both must have the same number of
 * corners.
 */
const createFlatRing = (outer: readonly Corner[], inner: readonly Corner[], z: number): Solid =>
  pairWithNext(outer.map((corner, index) => [corner, inner[index]!] as const)).flatMap(
    ([[current, currentInner], [next, nextInner]]) =>
      createQuad(
        toPoint3d(z, current),
        toPoint3d(z, next),
        toPoint3d(z, nextInner),
        toPoint3d(z, currentInner),
      ),
  )

const createPrism = (outline: readonly Corner[], height: number): Solid => [
  ...createHorizontalFace(outline, 0, false),
  ...createSideFaces(outline, 0, height),
  ...createHorizontalFace(outline, height, true),
]

/**
 * Creates a prism with a hole in its top. `holeBottomZ` is the height of the hole's bottom above
 * the prism's base. If `holeBottomZ` is 0, the hole goes all the way through.
 */
const createHollowPrism = (
  outer: readonly Corner[],
  inner: readonly Corner[],
  height: number,
  holeBottomZ: number,
): Solid => [
  ...(holeBottomZ > 0
    ? [...createHorizontalFace(outer, 0, false), ...createHorizontalFace(inner, holeBottomZ, true)]
    : flipFaces(createFlatRing(outer, inner, 0))),
  ...createSideFaces(outer, 0, height),
  ...flipFaces(createSideFaces(inner, holeBottomZ, height)),
  ...createFlatRing(outer, inner, height),
]

const createCirclePolygon = (radius: number, sides: number): Corner[] =>
  Array.from({ length: sides }, (_, side) => {
    const angle = (2 * Math.PI * side) / sides
    return [radius * Math.cos(angle), radius * Math.sin(angle)]
  })

const createRectangleCorners = (width: number, depth: number, inset = 0): Corner[] => [
  [inset, inset],
  [width - inset, inset],
  [width - inset, depth - inset],
  [inset, depth - inset],
]

/** Creates a simple 3D shape, such as a box. The coordinates have the same unit as `sizes`. */
export function createSolid(shape: string, sizes: Readonly<Record<string, number>>): Solid {
  const getDimensionOrZero = (name: string) => sizes[name] ?? 0
  const [width, depth, height, thickness] = ['width', 'depth', 'height', 'wall'].map(
    getDimensionOrZero,
  ) as [number, number, number, number]
  const radius = getDimensionOrZero('diameter') / 2
  const sides = getDimensionOrZero('segments')
  switch (shape) {
    case 'cylinder':
      return createPrism(createCirclePolygon(radius, sides), height)
    case 'tube':
      return createHollowPrism(
        createCirclePolygon(radius, sides),
        createCirclePolygon(radius - thickness, sides),
        height,
        0,
      )
    case 'tray':
      return createHollowPrism(
        createRectangleCorners(width, depth),
        createRectangleCorners(width, depth, thickness),
        height,
        thickness,
      )
    case 'bracket':
      return createUprightPrism(
        [
          [thickness, thickness],
          [thickness, height],
          [0, height],
          [0, 0],
          [width, 0],
          [width, thickness],
        ],
        depth,
      )
    default:
      return createPrism(createRectangleCorners(width, depth), height)
  }
}

/**
 * Creates a solid by extruding a vertical outline. Each corner of `outline` has a horizontal
 * position and a height.
 */
const createUprightPrism = (outline: readonly Corner[], depth: number): Solid =>
  createPrism(outline, depth).map(
    (triangle) =>
      triangle.map(([x, z, y]) => [x, depth - y, z] as const) as unknown as Solid[number],
  )

/**
 * Creates the 3D model of a round roof vent with a cap. The local service returns this model for
 * every picture from which a user creates a prototype.
 */
export function createVentModel(height: number, sides: number): Solid {
  const outlines = VENT.map(([radius, z]) =>
    createCirclePolygon(radius * height, sides).map((corner) => toPoint3d(z * height, corner)),
  )
  const rings = outlines.slice(1).flatMap((ring, index) => {
    const below = outlines[index]!
    return pairWithNext(ring.map((point, side) => [below[side]!, point] as const)).flatMap(
      ([[current, currentUp], [next, nextUp]]) => createQuad(current, next, nextUp, currentUp),
    )
  })
  const dropZCoordinate = ([x, y]: Point): Corner => [x, y]
  return [
    ...createHorizontalFace(outlines[0]!.map(dropZCoordinate), 0, false),
    ...rings,
    ...createHorizontalFace(outlines.at(-1)!.map(dropZCoordinate), height, true),
  ]
}

const VENT: readonly (readonly [radius: number, height: number])[] = [
  [0.5, 0],
  [0.5, 0.06],
  [0.22, 0.14],
  [0.2, 0.62],
  [0.36, 0.66],
  [0.38, 0.74],
  [0.3, 0.88],
  [0.12, 0.97],
  [0.02, 1],
]

const HEADER = 84
const BYTES_PER_TRIANGLE = 50

export function encodeSolidAsStl(solid: Solid): Buffer<ArrayBuffer> {
  const bytes = Buffer.alloc(HEADER + BYTES_PER_TRIANGLE * solid.length)
  bytes.writeUInt32LE(solid.length, 80)
  solid.forEach((triangle, index) =>
    triangle
      .flat()
      .forEach((value, axis) =>
        bytes.writeFloatLE(value, HEADER + BYTES_PER_TRIANGLE * index + 12 + 4 * axis),
      ),
  )
  return bytes
}

/** Parses a binary STL file. Returns null for anything else. */
export function readStl(bytes: Buffer): Solid | null {
  const count = bytes.length >= HEADER ? bytes.readUInt32LE(80) : 0
  if (count === 0 || bytes.length !== HEADER + BYTES_PER_TRIANGLE * count) return null
  return Array.from({ length: count }, (_, triangle) => {
    const readTriangleCorner = (cornerIndex: number): Point => {
      const from = HEADER + BYTES_PER_TRIANGLE * triangle + 12 + 12 * cornerIndex
      return [bytes.readFloatLE(from), bytes.readFloatLE(from + 4), bytes.readFloatLE(from + 8)]
    }
    return [readTriangleCorner(0), readTriangleCorner(1), readTriangleCorner(2)]
  })
}

export const encodeSolidAsObj = (solid: Solid): string =>
  [
    ...solid.flat().map((point) => `v ${point.join(' ')}`),
    ...solid.map((_, index) => `f ${3 * index + 1} ${3 * index + 2} ${3 * index + 3}`),
  ].join('\n')

export const scaleSolid = (solid: Solid, factor: number): Solid =>
  solid.map(
    (triangle) =>
      triangle.map((point) => point.map((value) => value * factor)) as unknown as Solid[number],
  )

/** Returns the width, depth and height of a solid. */
export function getSolidDimensions(solid: Solid): number[] {
  const points = solid.flat()
  return [0, 1, 2].map((axis) => {
    let [least, most] = [Infinity, -Infinity]
    for (const point of points) {
      least = Math.min(least, point[axis]!)
      most = Math.max(most, point[axis]!)
    }
    return most - least
  })
}
