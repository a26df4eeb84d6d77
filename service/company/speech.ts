/** Text that the service returns instead of a transcript, because it can't transcribe audio. */
export const NO_SPEECH_MESSAGE = 'The local service can’t hear you, so this is a sample.'

const SAMPLE_RATE = 8000
const WORD_MS = 70
const MAX_MS = 12_000

/** Base frequency of each voice, in hertz. */
const PITCHES: Record<string, number> = { quorvin: 220, linden: 175, marlow: 262 }
const PITCH_STEPS = [1, 9 / 8, 5 / 4, 3 / 2, 5 / 3]

/** Creates a WAV file that is played instead of a spoken text. It hums one note for each word. */
export function createFakeSpeechWav(text: string, voice: string): Uint8Array<ArrayBuffer> {
  const words = text.split(/\s+/).slice(0, MAX_MS / WORD_MS)
  const samplesPerWord = (SAMPLE_RATE * WORD_MS) / 1000
  const file = new Uint8Array(44 + words.length * samplesPerWord)
  writeWavHeader(new DataView(file.buffer), words.length * samplesPerWord)
  words.forEach((word, position) => {
    const pitch = (PITCHES[voice] ?? 200) * PITCH_STEPS[word.length % PITCH_STEPS.length]!
    for (let sample = 0; sample < samplesPerWord; sample++) {
      const loudness = 24 * Math.sin((Math.PI * sample) / samplesPerWord)
      const wave = Math.sin((2 * Math.PI * pitch * sample) / SAMPLE_RATE)
      file[44 + position * samplesPerWord + sample] = 128 + Math.round(loudness * wave)
    }
  })
  return file
}

/** Writes the header of a WAV file with one channel of 8-bit samples. */
function writeWavHeader(view: DataView, dataSize: number): void {
  const writeTextToWavHeader = (offset: number, text: string) =>
    new Uint8Array(view.buffer).set(new TextEncoder().encode(text), offset)
  writeTextToWavHeader(0, 'RIFF')
  view.setUint32(4, 36 + dataSize, true)
  writeTextToWavHeader(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, SAMPLE_RATE, true)
  view.setUint32(28, SAMPLE_RATE, true)
  view.setUint16(32, 1, true)
  view.setUint16(34, 8, true)
  writeTextToWavHeader(36, 'data')
  view.setUint32(40, dataSize, true)
}
