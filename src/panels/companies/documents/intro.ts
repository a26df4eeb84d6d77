import type { WelcomeContent } from '../../../kit/ui/index.ts'
import picture from './company-documents-hero.png'

const DOCUMENT_STEPS = [
  [
    'Choose a starting point',
    'Choose a starter, or upload a PDF or Word document for Quorvin to turn into an editable template.',
  ],
  [
    'Add details & your style',
    'Quorvin approximates your imported layout and style. Adjust anything, then fill in the customer and pricing.',
  ],
  ['Review every page', 'Create the document, then review the saved result before sharing.'],
] as const

export const DOCUMENTS_WELCOME: WelcomeContent = {
  tool: 'company_documents',
  picture,
  label: 'Company documents',
  title: 'Your next agreement starts here.',
  description:
    'Estimates, invoices, proposals and contracts — one guided workflow, with your business details already close at hand.',
  steps: DOCUMENT_STEPS,
}

export const TEMPLATES_WELCOME: WelcomeContent = {
  tool: 'document_templates',
  picture,
  label: 'Company documents',
  title: 'Your company style. Ready to reuse.',
  description:
    'Estimates, invoices, proposals and contracts — one guided workflow, with your business details already close at hand.',
  steps: DOCUMENT_STEPS,
}

export const CLAUSES_WELCOME: WelcomeContent = {
  tool: 'document_clauses',
  picture,
  label: 'Your clause library',
  title: 'Good wording, ready when you need it.',
  description: 'Keep approved wording together so you can find and reuse it.',
  steps: [
    ['Save useful wording', 'Add your payment terms, policies, or other reusable clauses.'],
    ['Choose it when needed', 'Use the clause library while building a document.'],
    ['Review for this customer', 'Check the wording before you use or send it.'],
  ],
}

export const ARTWORK_WELCOME: WelcomeContent = {
  tool: 'document_artwork',
  picture,
  label: 'Company documents',
  title: 'Bring your company style to the page.',
  description:
    'Estimates, invoices, proposals and contracts — one guided workflow, with your business details already close at hand.',
  steps: DOCUMENT_STEPS,
}
