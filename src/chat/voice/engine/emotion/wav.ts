const HEADER_BYTES = 44

/**
 * Converts a part of a recording to a WAV file with one channel and 16 bits. Returns an empty file
 * if the part is outside the recording.
 */
export function sliceToWavBlob(audio: AudioBuffer, fromSeconds: number, toSeconds: number): Blob {
  const rate = audio.sampleRate
  const start = Math.max(0, Math.floor(fromSeconds * rate))
  const end = Math.min(audio.length, Math.floor(toSeconds * rate))
  const type = 'audio/wav'
  if (end <= start) return new Blob([], { type })

  const bytes = new DataView(new ArrayBuffer(HEADER_BYTES + (end - start) * 2))
  writeWavHeader(bytes, rate)
  const channels = Array.from({ length: audio.numberOfChannels }, (_, channel) =>
    audio.getChannelData(channel),
  )
  for (let index = start; index < end; index++) {
    const mean = channels.reduce((sum, samples) => sum + samples[index]! / channels.length, 0)
    bytes.setInt16(HEADER_BYTES + (index - start) * 2, toPcm16Sample(mean), true)
  }
  return new Blob([bytes.buffer], { type })
}

function toPcm16Sample(sample: number): number {
  const clampedSample = Math.max(-1, Math.min(1, sample))
  return Math.trunc(clampedSample * (clampedSample < 0 ? 32_768 : 32_767))
}

function writeWavHeader(bytes: DataView, sampleRate: number): void {
  const dataBytes = bytes.byteLength - HEADER_BYTES
  writeAscii(bytes, 0, 'RIFF')
  bytes.setUint32(4, 36 + dataBytes, true)
  writeAscii(bytes, 8, 'WAVE')
  writeAscii(bytes, 12, 'fmt ')
  bytes.setUint32(16, 16, true) // length of the format section
  bytes.setUint16(20, 1, true) // format: uncompressed
  bytes.setUint16(22, 1, true) // channels
  bytes.setUint32(24, sampleRate, true)
  bytes.setUint32(28, sampleRate * 2, true) // bytes per second
  bytes.setUint16(32, 2, true) // bytes per sample
  bytes.setUint16(34, 16, true) // bits per sample
  writeAscii(bytes, 36, 'data')
  bytes.setUint32(40, dataBytes, true)
}

function writeAscii(bytes: DataView, offset: number, text: string): void {
  for (let index = 0; index < text.length; index++)
    bytes.setUint8(offset + index, text.charCodeAt(index))
}
