import { FRAMES } from './movieFrames.ts'

/** A part of a movie: the number of its picture, and its length in seconds. */
export interface MoviePart {
  number: number
  seconds: number
}

const WIDTH = 480
const HEIGHT = 270
/** Pictures are repeated, so that a player can start anywhere. */
const EVERY_MS = 500

/** A silent movie that shows the number of each shot, with an index for seeking. */
export function movie(name: string, parts: readonly MoviePart[]): File {
  const pictures = parts.flatMap(({ number, seconds }) =>
    Array.from({ length: Math.round((seconds * 1000) / EVERY_MS) }, () => frameAt(number, 0)),
  )
  const clusters = pictures.map((picture, index) =>
    box('1f43b675', [
      box('e7', numberIn(index * EVERY_MS)),
      // Track 1, at the time of the cluster, as a key frame.
      box('a3', Buffer.concat([Buffer.from('81000080', 'hex'), picture])),
    ]),
  )
  const before = [
    box('1549a966', [
      box('2ad7b1', numberIn(1_000_000)),
      box('4489', float(pictures.length * EVERY_MS)),
      box('4d80', Buffer.from('local')),
      box('5741', Buffer.from('local')),
    ]),
    box('1654ae6b', [
      box('ae', [
        box('d7', numberIn(1)),
        box('73c5', numberIn(1)),
        box('83', numberIn(1)),
        box('86', Buffer.from('V_VP8')),
        box('e0', [box('b0', numberIn(WIDTH)), box('ba', numberIn(HEIGHT))]),
      ]),
    ]),
  ]
  const cues = (start: number) => {
    let at = start
    return box(
      '1c53bb6b',
      clusters.map((cluster, index) => {
        const cue = box('bb', [
          box('b3', numberIn(index * EVERY_MS)),
          box('b7', [box('f7', numberIn(1)), box('f1', numberIn(at))]),
        ])
        at += cluster.length
        return cue
      }),
    )
  }
  const head = Buffer.concat(before)
  // The index always has the same length, whatever positions it contains.
  const index = cues(head.length + cues(0).length)
  const content = [
    box('1a45dfa3', [box('4282', Buffer.from('webm')), box('4287', numberIn(2))]),
    box('18538067', [head, index, ...clusters]),
  ]
  return new File([Buffer.concat(content)], name, { type: 'video/webm' })
}

/** The picture of a shot as a JPEG. */
export const still = (number: number) => frameAt(number, 1)

function frameAt(number: number, form: 0 | 1): Buffer {
  const frame = FRAMES[(number - 1) % FRAMES.length] ?? FRAMES[0]
  return Buffer.from(frame?.[form] ?? '', 'base64')
}

function box(id: string, content: Buffer | readonly Buffer[]): Buffer {
  const body = Array.isArray(content) ? Buffer.concat(content) : (content as Buffer)
  const size = Buffer.alloc(8)
  size.writeBigUInt64BE(BigInt(body.length) | (1n << 56n))
  return Buffer.concat([Buffer.from(id, 'hex'), size, body])
}

function numberIn(value: number): Buffer {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(value)
  return bytes
}

function float(value: number): Buffer {
  const bytes = Buffer.alloc(8)
  bytes.writeDoubleBE(value)
  return bytes
}
