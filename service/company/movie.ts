import { FRAMES } from './movieFrames.ts'

/** A part of a movie: the number of its picture, and its length in seconds. */
export interface MoviePart {
  number: number
  seconds: number
}

const WIDTH = 480
const HEIGHT = 270
/** Interval between frames. They are all key frames, so that a player can start at any of them. */
const EVERY_MS = 500

/** Creates a silent movie that shows the number of each shot, with an index for seeking. */
export function createMovie(name: string, parts: readonly MoviePart[]): File {
  const pictures = parts.flatMap(({ number, seconds }) =>
    Array.from({ length: Math.round((seconds * 1000) / EVERY_MS) }, () => getFrame(number, 'vp8')),
  )
  const clusters = pictures.map((picture, index) =>
    encodeElement('1f43b675', [
      encodeElement('e7', encodeNumber(index * EVERY_MS)),
      // Track 1, at the time of the cluster, as a key frame.
      encodeElement('a3', Buffer.concat([Buffer.from('81000080', 'hex'), picture])),
    ]),
  )
  const before = [
    encodeElement('1549a966', [
      encodeElement('2ad7b1', encodeNumber(1_000_000)),
      encodeElement('4489', encodeFloat(pictures.length * EVERY_MS)),
      encodeElement('4d80', Buffer.from('local')),
      encodeElement('5741', Buffer.from('local')),
    ]),
    encodeElement('1654ae6b', [
      encodeElement('ae', [
        encodeElement('d7', encodeNumber(1)),
        encodeElement('73c5', encodeNumber(1)),
        encodeElement('83', encodeNumber(1)),
        encodeElement('86', Buffer.from('V_VP8')),
        encodeElement('e0', [
          encodeElement('b0', encodeNumber(WIDTH)),
          encodeElement('ba', encodeNumber(HEIGHT)),
        ]),
      ]),
    ]),
  ]
  const createCues = (start: number) => {
    let at = start
    return encodeElement(
      '1c53bb6b',
      clusters.map((cluster, index) => {
        const cuePoint = encodeElement('bb', [
          encodeElement('b3', encodeNumber(index * EVERY_MS)),
          encodeElement('b7', [
            encodeElement('f7', encodeNumber(1)),
            encodeElement('f1', encodeNumber(at)),
          ]),
        ])
        at += cluster.length
        return cuePoint
      }),
    )
  }
  const head = Buffer.concat(before)
  // The index has the same length whatever positions it contains, so it is created once just to
  // measure it.
  const index = createCues(head.length + createCues(0).length)
  const content = [
    encodeElement('1a45dfa3', [
      encodeElement('4282', Buffer.from('webm')),
      encodeElement('4287', encodeNumber(2)),
    ]),
    encodeElement('18538067', [head, index, ...clusters]),
  ]
  return new File([Buffer.concat(content)], name, { type: 'video/webm' })
}

/** Returns the picture of a shot as a JPEG. */
export const getStillFrame = (number: number) => getFrame(number, 'jpeg')

function getFrame(number: number, format: 'vp8' | 'jpeg'): Buffer {
  const [vp8 = '', jpeg = ''] = FRAMES[(number - 1) % FRAMES.length] ?? FRAMES[0] ?? []
  return Buffer.from(format === 'vp8' ? vp8 : jpeg, 'base64')
}

function encodeElement(id: string, content: Buffer | readonly Buffer[]): Buffer {
  const body = Array.isArray(content) ? Buffer.concat(content) : (content as Buffer)
  const size = Buffer.alloc(8)
  size.writeBigUInt64BE(BigInt(body.length) | (1n << 56n))
  return Buffer.concat([Buffer.from(id, 'hex'), size, body])
}

function encodeNumber(value: number): Buffer {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(value)
  return bytes
}

function encodeFloat(value: number): Buffer {
  const bytes = Buffer.alloc(8)
  bytes.writeDoubleBE(value)
  return bytes
}
