const TOKEN = /#FILE_ID:(\d+)#/g

/** What the service writes into the text of a message that carries files. */
const NOTES: readonly RegExp[] = [
  TOKEN,
  /\[IMAGE ATTACHED: [^\]]*\]/g,
  /\[ATTACHED FILE: [^\]]*\]/g,
  /\s*\[Attached file:[^\]]*\]/gi,
  /^Uploaded file: .*\n?/m,
  /^Uploaded \d+ files: .*\n?/m,
  /\n*=== USER ATTACHMENTS ===[^]*$/,
]

/** Takes the marks of attached files out of a message's text. */
export function parseFileIdTokens(text: string): { fileIds: number[]; cleanContent: string } {
  return {
    fileIds: [...text.matchAll(TOKEN)].map(([, id]) => Number(id)),
    cleanContent: NOTES.reduce((rest, note) => rest.replace(note, ''), text).trim(),
  }
}
