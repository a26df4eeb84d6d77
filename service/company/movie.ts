import { FRAMES } from './movieFrames.ts'

/** A shot of a sample movie: the number that its picture shows, and its length in seconds. */
export interface MoviePart {
  number: number
  seconds: number
}

const WIDTH = 480
const HEIGHT = 270
/**
 * Interval between the frames of a movie. All frames are key frames, so that a player can start at
 * any of them.
 */
const EVERY_MS = 500

/** Creates a silent movie that shows the number of each shot, with an index for seeking. */
export function createSampleVideo(name: string, parts: readonly MoviePart[]): File {
  const pictures = parts.flatMap(({ number, seconds }) =>
    Array.from({ length: Math.round((seconds * 1000) / EVERY_MS) }, () =>
      getShotFrame(number, 'vp8'),
    ),
  )
  const clusters = pictures.map((picture, index) =>
    encodeWebmElement('1f43b675', [
      encodeWebmElement('e7', encodeUint32(index * EVERY_MS)),
      // The first four bytes are the header of a video block: track 1, no time offset from the
      // start of the cluster, and the flag for a key frame.
      encodeWebmElement('a3', Buffer.concat([Buffer.from('81000080', 'hex'), picture])),
    ]),
  )
  const before = [
    encodeWebmElement('1549a966', [
      encodeWebmElement('2ad7b1', encodeUint32(1_000_000)),
      encodeWebmElement('4489', encodeFloat64(pictures.length * EVERY_MS)),
      encodeWebmElement('4d80', Buffer.from('local')),
      encodeWebmElement('5741', Buffer.from('local')),
    ]),
    encodeWebmElement('1654ae6b', [
      encodeWebmElement('ae', [
        encodeWebmElement('d7', encodeUint32(1)),
        encodeWebmElement('73c5', encodeUint32(1)),
        encodeWebmElement('83', encodeUint32(1)),
        encodeWebmElement('86', Buffer.from('V_VP8')),
        encodeWebmElement('e0', [
          encodeWebmElement('b0', encodeUint32(WIDTH)),
          encodeWebmElement('ba', encodeUint32(HEIGHT)),
        ]),
      ]),
    ]),
  ]
  const createVideoSeekIndex = (firstClusterPosition: number) => {
    let at = firstClusterPosition
    return encodeWebmElement(
      '1c53bb6b',
      clusters.map((cluster, index) => {
        const cuePoint = encodeWebmElement('bb', [
          encodeWebmElement('b3', encodeUint32(index * EVERY_MS)),
          encodeWebmElement('b7', [
            encodeWebmElement('f7', encodeUint32(1)),
            encodeWebmElement('f1', encodeUint32(at)),
          ]),
        ])
        at += cluster.length
        return cuePoint
      }),
    )
  }
  const head = Buffer.concat(before)
  // The seek index contains byte positions that depend on its own length. This length is always the
  // same, so create the index once to measure it, and again with the correct positions.
  const index = createVideoSeekIndex(head.length + createVideoSeekIndex(0).length)
  const content = [
    encodeWebmElement('1a45dfa3', [
      encodeWebmElement('4282', Buffer.from('webm')),
      encodeWebmElement('4287', encodeUint32(2)),
    ]),
    encodeWebmElement('18538067', [head, index, ...clusters]),
  ]
  return new File([Buffer.concat(content)], name, { type: 'video/webm' })
}

/** Returns the picture of a shot as a JPEG. */
export const getShotFrameAsJpeg = (shotNumber: number) => getShotFrame(shotNumber, 'jpeg')

function getShotFrame(shotNumber: number, format: 'vp8' | 'jpeg'): Buffer {
  const [vp8 = '', jpeg = ''] = FRAMES[(shotNumber - 1) % FRAMES.length] ?? FRAMES[0] ?? []
  return Buffer.from(format === 'vp8' ? vp8 : jpeg, 'base64')
}

function encodeWebmElement(id: string, content: Buffer | readonly Buffer[]): Buffer {
  const body = Array.isArray(content) ? Buffer.concat(content) : (content as Buffer)
  const size = Buffer.alloc(8)
  size.writeBigUInt64BE(BigInt(body.length) | (1n << 56n))
  return Buffer.concat([Buffer.from(id, 'hex'), size, body])
}

function encodeUint32(value: number): Buffer {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(value)
  return bytes
}

function encodeFloat64(value: number): Buffer {
  const bytes = Buffer.alloc(8)
  bytes.writeDoubleBE(value)
  return bytes
}
