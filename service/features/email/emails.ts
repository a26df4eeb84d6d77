/*
 * Provides the mail data that the other email features share. Nine written emails are followed by
 * 19 generated newsletters, and a final step fills in the fields that an email leaves out. The
 * values of an email win over these defaults because they are spread last. Dates are calculated
 * relative to the current day when the module loads. Other features pick emails by position, so
 * the order of the list is part of what they rely on.
 */
import { CUSTOMERS, JOBS, SUPPLIERS } from '../../company/company.ts'
import { dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'

/** An email in a mailbox, with the importance that the assistant's review has given it. */
export interface Email {
  /**
   * Can be empty, as for the printer scan. Greetings and reminders that use the name need a
   * fallback.
   */
  from_name: string
  from_email: string
  /**
   * Can be empty, too. One of the samples has no subject.
   */
  subject: string
  /**
   * Kept as text, and compared as text when the dashboard sorts its emails.
   */
  received_at: string
  /**
   * Priority emails are marked as urgent on the dashboard. Skipped ones are counted in a review,
   * but not listed there.
   */
  category: 'priority' | 'useful' | 'skipped'
  /**
   * Empty unless the email has a special reason. The dashboard then shows a general reason
   * instead.
   */
  priority_reason: string
  summary: string
  /**
   * Plain text with line breaks. It can contain characters that look like HTML, as one sample
   * does, so it has to be escaped for display.
   */
  body: string
  is_unread: boolean
  has_link: boolean
  /**
   * The name also identifies the attachment when the user asks to save it, so names within one
   * email need to be different.
   */
  attachments: { name: string; size: number | null; supported: boolean }[]
}

/**
 * These names depend on the order of the company's lists. If an entry moves there, the emails
 * below get a different sender without an error.
 */
const [whitfield, milton, dunmore, hale] = CUSTOMERS
const [alder, northyard, calder] = SUPPLIERS
/**
 * The first job needs a quote, because an email below mentions its number.
 */
const [harborStreet, gutters, oakLane] = JOBS

const toSenderFields = ({ name, email }: { name: string; email: string }) => ({
  from_name: name,
  from_email: email,
})

/**
 * The type requires only what has no default. The dashboard uses the first four entries, and the
 * sample mailbox actions use the first, third and fourth, so a new email belongs further down.
 */
const importantEmails: (Pick<Email, 'from_name' | 'from_email' | 'subject' | 'summary' | 'body'> &
  Partial<Email>)[] = [
  {
    ...toSenderFields(milton),
    subject: 'Water over the loading door',
    received_at: getIsoTimeMinutesAgo(50),
    category: 'priority',
    priority_reason: 'a leak that can’t wait',
    summary: 'Water came in again last night. Joan is asking if Tom can look at it today.',
    body: 'Good morning,\n\nIt came in again last night, right over the loading door. We’ve put buckets under it, but the flour is only six feet away.\n\nCan Tom take a look today?\n\nJoan',
    attachments: [{ name: 'loading-door.jpg', size: 842_300, supported: true }],
  },
  {
    ...toSenderFields(whitfield),
    subject: 'One more question about the roof',
    received_at: getIsoTimeMinutesAgo(110),
    category: 'priority',
    priority_reason: `an open quote, ${harborStreet.quote.number}`,
    summary: 'Dana will sign this week if she can still get slate gray at the same price.',
    body: `Hello Maya,\n\nOne more question about ${harborStreet.quote.number}: Could we still get slate gray? If the price stays the same, I’ll sign this week.\n\nBest,\nDana`,
  },
  {
    ...toSenderFields(alder),
    subject: 'Your flashing is ready for Thursday',
    received_at: dateTimeFromNow(-1, '16:05'),
    category: 'useful',
    summary: 'The chimney flashing will arrive on Thursday if you confirm the address before noon.',
    body: 'Hi,\n\nYour order is packed. Please confirm the delivery address before noon. Otherwise, we’ll deliver it to your yard.\n\nMarcus',
    attachments: [
      { name: 'delivery-note.pdf', size: 64_512, supported: true },
      { name: 'label.zpl', size: 1023, supported: false },
    ],
  },
  {
    ...toSenderFields(dunmore),
    subject: 'Gutters for the parish hall',
    received_at: dateTimeFromNow(-1, '08:10'),
    category: 'useful',
    summary: 'Paul wants a price for new gutters and asks if they can match the chapel’s color.',
    body: 'Dear Maya,\n\nThe chapel roof has been dry all fall. Could you give us a price for gutters on the parish hall, too?\n\nPaul Garrow',
  },
  {
    ...toSenderFields(hale),
    subject: '',
    received_at: dateTimeFromNow(-1, '07:31'),
    category: 'useful',
    summary: `Edwin wants to know when the ${oakLane.name} starts.`,
    body: 'When do you start? I have to move the car.',
    has_link: false,
  },
  {
    ...toSenderFields(northyard),
    subject: 'Winter price list',
    received_at: dateTimeFromNow(-2, '11:00'),
    category: 'useful',
    summary: 'Timber will be 3% cheaper starting in January. Gutter prices won’t change.',
    body: 'Dear customers,\n\nOur new price list is attached. Timber will be 3% cheaper. Prices for gutters and metal won’t change.\n\nHelen Strand',
    attachments: [{ name: 'prices-winter.pdf', size: 1_228_800, supported: true }],
  },
  {
    from_name: '',
    from_email: '',
    subject: 'Your scan from the office printer',
    received_at: dateTimeFromNow(-2, '09:20'),
    category: 'useful',
    summary: 'A scanned page without a sender.',
    body: '',
  },
  {
    from_name: 'Rank Rocket',
    from_email: 'grow@rankrocket.example',
    subject: 'Your website could be number one!!!',
    received_at: dateTimeFromNow(-2, '03:14'),
    category: 'skipped',
    summary: 'An unsolicited offer for search engine advertising.',
    body: 'Dear business owner,\n\nWe looked at your website and were shocked. <b>Act now!</b>\n\nThe Rank Rocket team',
  },
  {
    ...toSenderFields(calder),
    subject: `Slate for ${gutters.name}`,
    received_at: dateTimeFromNow(-3, '15:45'),
    category: 'useful',
    summary: 'Ravi can hold 130 square feet of slate until Friday.',
    body: 'Hello,\n\nWe’re holding 130 square feet for you until Friday. After that, it goes back on the shelf.\n\nRavi',
  },
]

/**
 * Repeated in turn to create the generated emails. The constant tuples let TypeScript know that
 * each row has exactly three texts.
 */
const NEWSLETTERS = [
  ['Roofers Weekly', 'news@roofersweekly.example', 'Ten ladders compared'],
  ['Tool Market', 'offers@toolmarket.example', 'Only today: nail guns'],
  ['City Events', 'hello@cityevents.example', 'What is on this weekend'],
  ['Permit Office', 'permits@portalder.example', 'New opening hours'],
  ['Roofers Weekly', 'news@roofersweekly.example', 'Is metal the new slate?'],
  ['Van & Road', 'service@vanroad.example', 'Your winter check is due'],
] as const

/** The emails in each sample mailbox, newest first. */
export const SAMPLE_EMAILS: Email[] = [
  ...importantEmails,
  ...Array.from({ length: 19 }, (_, index) => {
    // The remainder stays below the number of rows, so a row is always found. The first six emails
    // keep their subject. After that, a number tells the repetitions apart: index 6 gets "(2)" and
    // index 18 gets "(4)". Each newsletter is a day older than the one before, from 4 to 22 days
    // ago, and every third one is already read, starting with the first.
    const [from_name, from_email, subject] = NEWSLETTERS[index % NEWSLETTERS.length]!
    return {
      from_name,
      from_email,
      subject: index < NEWSLETTERS.length ? subject : `${subject} (${1 + Math.floor(index / 6)})`,
      received_at: dateTimeFromNow(-4 - index, '05:00'),
      category: 'skipped' as const,
      summary: 'A newsletter. You don’t need to do anything.',
      body: `${subject}\n\nRead more on our website. You’re receiving this because you signed up for our newsletter.`,
      is_unread: index % 3 > 0,
    }
  }),
].map((letter) => ({
  received_at: dateTimeFromNow(-1),
  category: 'useful',
  priority_reason: '',
  is_unread: true,
  has_link: true,
  attachments: [],
  ...letter,
}))

/** Paths of the folders in each sample mailbox. */
export const MAIL_FOLDERS = [
  'Inbox',
  'Requests',
  'Requests/Answered',
  'Suppliers',
  'Suppliers/Invoices',
  'Newsletters',
  'Archive',
  'Drafts',
  'Sent',
  'Junk',
  'Trash',
].map((value) => ({
  value,
  label: value.split('/').at(-1) ?? value,
  depth: value.split('/').length - 1,
  delimiter: '/',
}))

/**
 * The emails in an old folder: the sender's name and address, the number of emails, and their
 * category.
 */
export const OLD_MAIL = [
  ['Roofers Weekly', 'news@roofersweekly.example', 412, 'Newsletters'],
  ['Tool Market', 'offers@toolmarket.example', 236, 'Promotions'],
  ['City Events', 'hello@cityevents.example', 120, 'Newsletters'],
  ['Van & Road', 'service@vanroad.example', 40, 'Promotions'],
  [alder.company, alder.email, 18, 'Orders'],
  ['', '', 3, ''],
] as const
