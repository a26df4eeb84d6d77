import type { Tone } from '../../kit/ui/index.ts'
import type { ReviewNotice } from '../record/review.ts'

const TONES: Readonly<Record<string, Tone>> = { firm: 'high', conciliatory: 'success' }

export const getNoticeTone = ({ tone }: ReviewNotice): Tone => TONES[tone] ?? 'info'

export function getAudienceLabel({ audience }: ReviewNotice): string {
  if (audience === 'counterparty') return 'For the counterparty'
  return audience === 'internal' ? 'For internal use' : 'For both parties'
}

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

const escapeHtml = (text: string) => text.replaceAll(/["&'<>]/g, (sign) => ENTITIES[sign] ?? sign)

/** Returns an HTML page that word processors open as a document. */
export function buildWordHtml({ title, body }: Pick<ReviewNotice, 'title' | 'body'>): string {
  const paragraphs = body
    .split(/\n{2,}/)
    .map((paragraph) => `<p>${escapeHtml(paragraph).replaceAll('\n', '<br>')}</p>`)
  return `<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word" xmlns="http://www.w3.org/TR/REC-html40">
<head><meta charset="utf-8"><title>${escapeHtml(title)}</title></head>
<body style="font-family: Calibri, sans-serif; font-size: 11pt; max-width: 6.5in">
<h2 style="font-size: 14pt">${escapeHtml(title)}</h2>
${paragraphs.join('\n')}
</body>
</html>`
}

/** Returns the file name for a notice, for example "Notice_of_Intent_Phase_2.doc". */
export const createWordFileName = (title: string): string =>
  `${(title || 'notice')
    .replaceAll(/[^\w\s-]/g, '')
    .trim()
    .replaceAll(/\s+/g, '_')}.doc`
