import { PICTURE } from '../../assistant/samples.ts'
import { makeFile } from '../../company/makeFile.ts'
import { PHOTO } from '../../company/photo.ts'
import { createFakeSpeechWav } from '../../company/speech.ts'
import { VIDEO } from '../../company/video.ts'
import type { StoredFile } from './files.ts'

type Sample = Partial<StoredFile> & {
  days: number
  /** Names of the files that this sample file was created from. */
  from?: string[]
  isBeingRead?: boolean
}

const createFile = (name: string, type: string, content: BlobPart) =>
  new File([content], name, { type })

const createRoofCalculatorFile = (price: number, heading: string) =>
  makeFile(
    'roof-calculator.html',
    `<!doctype html><title>Roof calculator</title>
<style>body{font:16px system-ui;margin:2rem}output{font-weight:700}</style>
<h1>${heading}</h1>
<label>Squares <input type="number" value="18.5" step="0.5"></label>
<p>About <output></output></p>
<script>
const field = document.querySelector('input')
const show = () => (document.querySelector('output').value = '$' + Math.round(field.value * ${price}))
field.oninput = show
show()
</script>`,
  )

export const PRICES =
  'Item,Price,Unit\nShingles,94,bundle\nZinc flashing,USD 12.50,piece\nClay ridge tiles,EUR 4.20,piece\nCopper nails,18,box'
export const ORDER = 'item, price, unit, count\nShingles, 99, bundle, 56\nFlashing, 14, piece, 12'

/** The sample files, oldest first. */
export const SAMPLES: Sample[] = [
  {
    days: -410,
    content: makeFile(
      'business-license.pdf',
      'City of Port Alder\nLicense 2209: roofing contractor',
    ),
    index: 'whole',
    inUse: ['This is the license on the company page.'],
  },
  {
    days: -96,
    content: createFile('logo-draft.psd', 'image/vnd.adobe.photoshop', '8BPS'),
    description: 'Layers for the van lettering',
  },
  {
    days: -64,
    content: createFile('archive-2025.zip', 'application/zip', 'PK'),
    archived: true,
  },
  {
    days: -40,
    content: makeFile('notice-to-neighbors.md', '# Roof work\n\nFrom 8 to 5.'),
  },
  {
    days: -33,
    content: makeFile(
      'safety-briefing.pptx',
      '# Ladders\nTie them off at the top. Only one person climbs at a time.\n# Harness\nOn every roof steeper than 4:12.\n# Weather\nNo one goes up in winds above 30 mph, in rain, or on ice.',
    ),
  },
  {
    days: -26,
    content: createFile(
      'message-from-dana.wav',
      'audio/wav',
      createFakeSpeechWav('Please call me back', 'linden'),
    ),
  },
  {
    days: -21,
    content: makeFile(
      'supplier-contract.docx',
      'Alder Roofing Supply delivers within three working days.\nPayment within 14 days.',
    ),
    title: 'Contract with Alder Roofing Supply',
    index: 'whole',
    review: { id: 41, status: 'completed', risk: 'medium', findings: 2 },
    mentions: ['2 conversations mention it.', 'Its document review will lose the original.'],
  },
  {
    days: -17,
    content: createFile('invoice_8841.zip', 'application/zip', 'PK'),
    status: 'quarantined',
  },
  { days: -15, content: makeFile('damaged-plans.pdf', 'Floor plans') },
  {
    days: -12,
    content: makeFile('insurance-2026.txt', 'Policy 4417: roofing and gutters, up to 40 feet.'),
    index: 'whole',
  },
  {
    days: -9,
    content: makeFile('price-list.xlsx', PRICES),
    title: 'Winter price list',
    description: 'From Northyard, valid until March',
  },
  {
    days: -8,
    content: createFile('site-visit.webm', 'video/webm', VIDEO),
    title: 'Harbor Street site visit',
  },
  { days: -6, content: createFile('chimney.png', 'image/png', PHOTO) },
  {
    days: -5,
    content: makeFile('crew-plan.csv', 'day,street\nMonday,Oak Lane\nTuesday,Harbor Street'),
  },
  {
    days: -4,
    origin: 'outputs',
    content: makeFile('material-order.csv', ORDER),
    title: 'Material order for Harbor Street',
    from: ['price-list.xlsx', 'crew-plan.csv'],
  },
  ...['warm', 'plain', 'bold'].map((style): Sample => ({
    days: -3,
    origin: 'outputs',
    content: makeFile(`spring-banner-${style}.svg`, PICTURE),
    group: 'spring-banner',
  })),
  {
    days: -3,
    origin: 'outputs',
    content: createRoofCalculatorFile(520, 'What will it cost?'),
    series: 'calculator',
  },
  {
    days: -2,
    origin: 'outputs',
    content: createRoofCalculatorFile(540, 'Your new roof'),
    series: 'calculator',
  },
  { days: -2, origin: 'outputs', content: createFile('final.mp4', 'video/webm', VIDEO) },
  {
    days: -1,
    origin: 'outputs',
    content: createRoofCalculatorFile(560, 'Your new roof'),
    series: 'calculator',
  },
  {
    days: -1,
    content: makeFile(
      'permit-scan.pdf',
      'Permit 771: Harbor Street 12\nWork starts within 30 days.',
    ),
    isBeingRead: true,
  },
  { days: -1, content: makeFile('harbor-street.svg', PICTURE) },
]
