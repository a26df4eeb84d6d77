/*
 * Holds the choices of the user about what suggestions are based on, and turns them into a
 * request. `isSetupSourceComplete` tells whether the selected source has its required input, and
 * `getSetupRequestBody` builds the body. The values of all sources are kept side by side, so both
 * functions go by `source` and ignore what was entered for the others.
 */
import { parseWebsiteUrl } from '../../lib/urls.ts'
import { buildSetupContext, type SetupTarget } from './fields.ts'

/**
 * Initial values of the form in which the user chooses what the suggestions are based on, such as a
 * website or a file.
 */
export const INITIAL_SOURCE_VALUES = {
  source: 'paste' as SetupSource,
  text: '',
  request: '',
  website: '',
  isSameBusiness: false,
  answers: ['', '', '', ''] as readonly string[],
  file: null as { id: number; name: string } | null,
  mailbox: '',
  sentLimit: 20,
  hasConsent: false,
}

export type SetupSource = 'paste' | 'existing' | 'questions' | 'file' | 'website' | 'sent'
export type SourceValues = typeof INITIAL_SOURCE_VALUES

/**
 * Matched with `answers` by position, so the order and the number of entries have to fit
 * `INITIAL_SOURCE_VALUES.answers`.
 */
export const SETUP_QUESTIONS = [
  'Your background, education and work',
  'Hobbies, interests and goals',
  'How you prefer Quorvin to help',
  'People and important dates you want remembered (optional)',
]

export function isSetupSourceComplete(values: SourceValues): boolean {
  const { source, text: pastedText, website, answers, file, mailbox, hasConsent } = values
  switch (source) {
    case 'existing':
      return true
    case 'sent':
      return mailbox !== '' && hasConsent
    case 'file':
      return file !== null
    case 'website':
      return website.trim() !== ''
    case 'questions':
      return answers.some((answer) => answer.trim() !== '')
    case 'paste':
      return pastedText.trim() !== ''
  }
}

/**
 * Returns the URLs in a text. Also recognizes a domain without "https://", such as "acme.example",
 * if it's on a line of its own.
 */
export function extractUrls(input: string): string[] {
  const urls = input.split('\n').flatMap((line) => {
    // `match` returns null if the line has no URL, and only then is the whole line tried as a
    // domain.
    const matches = line.match(/https?:\/\/[^\s<>]+/gi)
    return (
      matches?.map((address) => address.replace(/[),;]+$/, '')) ??
      parseWebsiteUrl(line.trim()) ??
      []
    )
  })
  // Keeps the first of several identical URLs, in the order of the text.
  return [...new Set(urls)]
}

export function getSetupRequestBody(
  target: SetupTarget,
  companyId: number | null,
  values: SourceValues,
  formValues: object,
) {
  const { source, text: pastedText, answers, file, mailbox } = values
  const answeredQuestions = SETUP_QUESTIONS.flatMap((question, index) =>
    answers[index]?.trim() ? `${question}: ${answers[index]}` : [],
  )
  // Sources without an entry here send an empty text, even if the user pasted something before
  // switching.
  const texts: Partial<Record<SetupSource, string>> = {
    paste: pastedText,
    questions: answeredQuestions.join('\n\n'),
  }
  // `file_id` and `connection_uuid` are only present for their own source. Consent is sent as
  // false for any source but "sent", even if it was given earlier.
  return {
    target,
    company_id: companyId || null,
    source,
    sources_same_business: values.isSameBusiness,
    text: texts[source] ?? '',
    request: values.request,
    context: buildSetupContext(target, formValues),
    urls: source === 'website' ? extractUrls(values.website) : [],
    ...(source === 'file' && file && { file_id: file.id }),
    ...(source === 'sent' && { connection_uuid: mailbox }),
    sent_limit: values.sentLimit,
    sent_consent: source === 'sent' && values.hasConsent,
  }
}
