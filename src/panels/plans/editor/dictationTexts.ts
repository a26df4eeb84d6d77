/** What the notes field of an entry displays if dictating a text fails. */
export const DICTATION_TEXTS = {
  unavailable:
    'Microphone input is unavailable here. Use your keyboard’s microphone or type the entry.',
  refused:
    'Microphone access is unavailable. Enable it for Quorvin, use keyboard dictation, or type the entry.',
  unusable: 'Recording is empty or too large. Try a shorter recording.',
  failed: 'Could not transcribe that recording. Your existing text is unchanged.',
  late: 'Transcription took too long. Try again or type the entry.',
  interrupted: 'Recording stopped unexpectedly. Try again or type the entry.',
}
