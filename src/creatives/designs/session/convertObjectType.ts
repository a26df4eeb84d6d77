import { RANGES } from '../../document/limits.ts'
import type { DesignElement, ImageElement, ShapeElement } from '../../document/records.ts'

/** The largest corner radius. It makes a picture of any size look like an ellipse. */
const FULLY_ROUND = RANGES.radius[1]

/** Fills an object with a picture. Its position, size and corners are kept. */
export function convertToPicture(object: DesignElement, file_id: number): ImageElement {
  const sharedFields = removeFillAndImageData(object)
  // A picture also keeps its crop.
  if (object.type === 'image') return { ...sharedFields, type: 'image', file_id }
  return {
    ...sharedFields,
    type: 'image',
    file_id,
    image_fit: 'cover',
    crop_x: 0.5,
    crop_y: 0.5,
    crop_zoom: 1,
    radius: getCornerRadius(object),
  }
}

/** Replaces a picture with a shape in the object's fill color. */
export function convertToShape(picture: ImageElement): ShapeElement {
  const { radius = 0, ...shapeFields } = removePictureFields(picture)
  // If the picture was an ellipse before, it has the radius `FULLY_ROUND`.
  const looksLikeEllipse = radius >= Math.max(picture.width, picture.height) / 2
  return looksLikeEllipse
    ? { ...shapeFields, type: 'ellipse' }
    : { ...shapeFields, type: 'rect', radius }
}

function getCornerRadius(object: DesignElement): number {
  if (object.type === 'ellipse') return FULLY_ROUND
  return ('radius' in object && object.radius) || 0
}

/**
 * Removes the object's fill. Also removes the `image` of a picture, because it would be displayed
 * instead of the new `file_id`.
 */
function removeFillAndImageData(
  object: DesignElement & { image?: unknown; fill_gradient?: unknown },
) {
  const { image: _image, fill_gradient: _gradient, fill_enabled: _filled, ...otherFields } = object
  return otherFields
}

function removePictureFields(picture: ImageElement) {
  const {
    file_id: _file,
    image: _image,
    image_fit: _fit,
    crop_x: _x,
    crop_y: _y,
    crop_zoom: _zoom,
    ...otherFields
  } = picture
  return otherFields
}
