const TOKEN = /#FILE_ID:(\d+)#/g

/**
 * Patterns of the notes that the service adds to the text of messages with files. They are removed
 * before the message is displayed.
 */
const NOTES: readonly RegExp[] = [
  TOKEN,
  /\[IMAGE ATTACHED: [^\]]*\]/g,
  /\[ATTACHED FILE: [^\]]*\]/g,
  /\s*\[Attached file:[^\]]*\]/gi,
  /^Uploaded file: .*\n?/m,
  /^Uploaded \d+ files: .*\n?/m,
  /\n*=== USER ATTACHMENTS ===[^]*$/,
]

/**
 * Returns the IDs of the files that the text of a message refers to, and the text without the notes
 * about attached files.
 */
export function parseFileIdTokens(text: string): { fileIds: number[]; cleanContent: string } {
  return {
    fileIds: [...text.matchAll(TOKEN)].map(([, id]) => Number(id)),
    cleanContent: NOTES.reduce((rest, note) => rest.replace(note, ''), text).trim(),
  }
}
