import type { ImageFormat } from './options.ts'

const MAX_BYTES = 8 * 1024 ** 2
const MAX_PIXELS = 16_000_000
const DECODE_TIMEOUT_MS = 30_000
const QUALITY = 0.94

export const IMAGE_TYPES = 'image/jpeg,image/png,image/webp'

const OUTPUT_FORMATS = {
  jpeg: { type: 'image/jpeg', extension: 'jpg' },
  png: { type: 'image/png', extension: 'png' },
}

const copies = new WeakMap<File, Map<ImageFormat, Promise<File>>>()

/**
 * Returns the file to send to a website: the original, or a copy in the given format. The same
 * image and format always return the same copy. Rejects with an error message for the user if the
 * image can't be sent.
 */
export function prepareUploadImage(image: File, format: ImageFormat): Promise<File> {
  const imageCopies = copies.get(image) ?? new Map<ImageFormat, Promise<File>>()
  copies.set(image, imageCopies)
  const copy = imageCopies.get(format) ?? validateAndConvertImage(image, format)
  imageCopies.set(format, copy)
  copy.then(
    // If saving fails, the form calls this function again with the converted copy instead of the
    // original. Store the copy as its own result, so that it isn't converted again.
    (file) => copies.set(file, new Map(copies.get(file)).set(format, copy)),
    () => imageCopies.delete(format),
  )
  return copy
}

/** Returns whether a file has the right type and size to be sent to a website. */
export const isUploadableImage = ({ type, size }: Blob): boolean =>
  IMAGE_TYPES.split(',').includes(type) && size > 0 && size <= MAX_BYTES

async function validateAndConvertImage(image: File, format: ImageFormat): Promise<File> {
  if (format !== 'original' && !(format in OUTPUT_FORMATS))
    throw new Error('Choose Original, JPEG or PNG.')
  if (!isUploadableImage(image)) throw new Error('Choose a JPEG, PNG or WebP image up to 8 MB.')
  const copy = format === 'original' ? image : await convertImage(image, format)
  assertNoSvgMarker(new Uint8Array(await copy.arrayBuffer()), format)
  return copy
}

async function convertImage(image: File, format: 'jpeg' | 'png'): Promise<File> {
  const { type, extension } = OUTPUT_FORMATS[format]
  const converted = await reencodeImage(image, type)
  const name = image.name.replace(/\.[^.]*$/, '') || 'website-image'
  return new File([converted], `${name}.${extension}`, { type, lastModified: image.lastModified })
}

async function reencodeImage(file: File, mimeType: string): Promise<Blob> {
  const { image, release } = await decodeImageFile(file)
  const canvas = document.createElement('canvas')
  try {
    const { naturalWidth: width, naturalHeight: height } = image
    if (!(width * height > 0 && width * height <= MAX_PIXELS))
      throw new Error('Choose an image with no more than 16 megapixels.')
    Object.assign(canvas, { width, height })
    const context = canvas.getContext('2d')
    if (!context)
      throw new Error(
        'Image conversion is unavailable in this browser. Try another browser or supply a converted image.',
      )
    if (mimeType === 'image/jpeg') {
      // Add a white background, because JPEG has no transparency and transparent areas would turn
      // black.
      context.fillStyle = '#ffffff'
      context.fillRect(0, 0, width, height)
    }
    context.drawImage(image, 0, 0)
    return await encodeCanvas(canvas, mimeType)
  } finally {
    release()
    // Free the canvas's memory immediately. It can be up to 64 MB.
    Object.assign(canvas, { width: 0, height: 0 })
  }
}

/** Decodes an image file. Call `release` once the image is no longer needed. */
function decodeImageFile(file: File): Promise<{ image: HTMLImageElement; release: () => void }> {
  const image = new Image()
  const url = URL.createObjectURL(file)
  const revokeImageUrl = () => URL.revokeObjectURL(url)
  return new Promise((resolve, reject) => {
    const cleanUpAndReject = (reason: string) => {
      clearTimeout(timer)
      revokeImageUrl()
      reject(new Error(reason))
    }
    const timer = setTimeout(
      () => cleanUpAndReject('Image conversion timed out. Try another image or reopen this panel.'),
      DECODE_TIMEOUT_MS,
    )
    image.addEventListener('load', () => {
      clearTimeout(timer)
      resolve({ image, release: revokeImageUrl })
    })
    image.addEventListener('error', () =>
      cleanUpAndReject('This image could not be decoded. Choose a valid JPEG, PNG or WebP file.'),
    )
    image.src = url
  })
}

async function encodeCanvas(canvas: HTMLCanvasElement, mimeType: string): Promise<Blob> {
  const converted = await new Promise<Blob | null>((resolve) =>
    canvas.toBlob(resolve, mimeType, QUALITY),
  )
  if (!converted) throw new Error('Image conversion failed. Try the other format.')
  if (converted.type !== mimeType)
    throw new Error('Your browser could not produce the selected format. Try PNG.')
  if (converted.size === 0 || converted.size > MAX_BYTES)
    throw new Error(
      'The converted image exceeds the 8 MB upload limit. Try JPEG or a smaller image.',
    )
  return converted
}

/**
 * Throws if the file contains "<svg". Some WordPress plugins mistake such a file for an SVG and
 * reject it.
 */
function assertNoSvgMarker(bytes: Uint8Array, format: ImageFormat) {
  if (!containsSvgMarker(bytes)) return
  throw new Error(
    format === 'original'
      ? 'This image contains data that some WordPress plugins mistake for SVG. Choose JPEG or PNG to prepare a fresh upload copy. Nothing has been uploaded.'
      : 'This prepared copy still contains data that some WordPress plugins mistake for SVG. Try the other format. Nothing has been uploaded.',
  )
}

export function containsSvgMarker(bytes: Uint8Array): boolean {
  const getLowerCaseByte = (index: number) => (bytes[index] ?? 0) | 0x20
  for (let at = bytes.indexOf(0x3c); at >= 0; at = bytes.indexOf(0x3c, at + 1))
    if (
      getLowerCaseByte(at + 1) === 0x73 &&
      getLowerCaseByte(at + 2) === 0x76 &&
      getLowerCaseByte(at + 3) === 0x67
    )
      return true
  return false
}
