/**
 * A 3D model from the service, with its measurements. Its shape is either in `stl_base64`, in the
 * file `stl_file_id`, or in `vertices` and `faces`.
 */
export interface CadPreviewMesh {
  stl_base64: string | null
  stl_file_id: number | null
  vertices: readonly (readonly number[])[] | null
  faces: readonly (readonly number[])[] | null
  proof: { triangles: number; bounds_mm: readonly number[] }
}

/**
 * How many numbers describe each corner of a triangle: three for its position, and three for its
 * normal.
 */
export const FLOATS_PER_CORNER = 6
const HEADER = 84
const BYTES_PER_TRIANGLE = 50
const MAX_TRIANGLES = 2_000_000
/** Every 3D model is scaled to this length of its longest side, in units of the viewer. */
const MODEL_SIZE = 1.5

type ReadCorner = (triangle: number, corner: number, axis: number) => number

/**
 * Prepares a binary STL file for rendering: centers the model, scales it and calculates its
 * normals.
 */
export function parseStl(bytes: ArrayBuffer): Float32Array<ArrayBuffer> {
  if (bytes.byteLength < HEADER) throw new Error('This isn’t a binary STL file.')
  const view = new DataView(bytes)
  const count = view.getUint32(80, true)
  if (bytes.byteLength !== HEADER + BYTES_PER_TRIANGLE * count)
    throw new Error('This isn’t a binary STL file.')
  return buildCenteredTriangleBuffer(count, (triangle, corner, axis) =>
    view.getFloat32(HEADER + BYTES_PER_TRIANGLE * triangle + 12 + 12 * corner + 4 * axis, true),
  )
}

export function createTrianglesFromFaces({
  vertices,
  faces,
}: Pick<CadPreviewMesh, 'vertices' | 'faces'>): Float32Array<ArrayBuffer> {
  return buildCenteredTriangleBuffer(
    faces?.length ?? 0,
    (triangle, corner, axis) => vertices?.[faces?.[triangle]?.[corner] ?? -1]?.[axis] ?? NaN,
  )
}

function buildCenteredTriangleBuffer(
  triangleCount: number,
  getCoordinate: ReadCorner,
): Float32Array<ArrayBuffer> {
  if (triangleCount === 0 || triangleCount > MAX_TRIANGLES)
    throw new Error('This model can’t be displayed.')
  const least = [Infinity, Infinity, Infinity]
  const most = [-Infinity, -Infinity, -Infinity]
  const buffer = new Float32Array(triangleCount * 3 * FLOATS_PER_CORNER)
  for (let corner = 0; corner < triangleCount * 3; corner++)
    for (let axis = 0; axis < 3; axis++) {
      const value = getCoordinate(Math.floor(corner / 3), corner % 3, axis)
      if (!Number.isFinite(value)) throw new Error('Part of this model is damaged.')
      least[axis] = Math.min(least[axis]!, value)
      most[axis] = Math.max(most[axis]!, value)
      buffer[corner * FLOATS_PER_CORNER + axis] = value
    }
  const centre = least.map((value, axis) => (value + most[axis]!) / 2)
  const longest = Math.max(...least.map((value, axis) => most[axis]! - value))
  const scale = MODEL_SIZE / Math.max(longest, 0.00001)
  for (let start = 0; start < buffer.length; start += 3 * FLOATS_PER_CORNER) {
    for (let corner = 0; corner < 3; corner++)
      for (let axis = 0; axis < 3; axis++) {
        const offset = start + corner * FLOATS_PER_CORNER + axis
        buffer[offset] = (buffer[offset]! - centre[axis]!) * scale
      }
    setTriangleNormals(buffer, start)
  }
  return buffer
}

/**
 * Calculates the normals of a triangle from its corners, because those in STL files are often
 * wrong.
 */
function setTriangleNormals(buffer: Float32Array, start: number) {
  const getEdgeComponent = (corner: number, axis: number) =>
    buffer[start + corner * FLOATS_PER_CORNER + axis]! - buffer[start + axis]!
  const [ax, ay, az, bx, by, bz] = [
    getEdgeComponent(1, 0),
    getEdgeComponent(1, 1),
    getEdgeComponent(1, 2),
    getEdgeComponent(2, 0),
    getEdgeComponent(2, 1),
    getEdgeComponent(2, 2),
  ]
  const x = ay * bz - az * by
  const y = az * bx - ax * bz
  const z = ax * by - ay * bx
  const length = Math.hypot(x, y, z) || 1
  for (let corner = 0; corner < 3; corner++)
    buffer.set([x / length, y / length, z / length], start + corner * FLOATS_PER_CORNER + 3)
}

/** Returns the edges of a 3D model: the three sides of each triangle, as lines. */
export function getTriangleEdges(triangles: Float32Array): Float32Array<ArrayBuffer> {
  const edges = new Float32Array(triangles.length * 2)
  const getTriangleCornerData = (triangleStart: number, cornerIndex: number) => {
    const from = triangleStart + cornerIndex * FLOATS_PER_CORNER
    return triangles.subarray(from, from + FLOATS_PER_CORNER)
  }
  let offset = 0
  for (let start = 0; start < triangles.length; start += 3 * FLOATS_PER_CORNER)
    for (const corner of [0, 1, 1, 2, 2, 0]) {
      edges.set(getTriangleCornerData(start, corner), offset)
      offset += FLOATS_PER_CORNER
    }
  return edges
}
