import type { CadPreviewMesh } from '../viewer/triangles.ts'

/** Formats the dimensions of a 3D model, such as "40.00 × 30.00 × 20.00 mm". */
export const formatModelSize = ({ proof }: CadPreviewMesh): string =>
  `${proof.bounds_mm.map((size) => size.toFixed(2)).join(' × ')} mm`
