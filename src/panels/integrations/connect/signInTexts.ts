/*
 * Holds the texts shown around signing in to a finance provider, including what is read, what
 * needs approval and what each environment means. It is plain data: a provider key selects one
 * entry, and within it the environment selects the description of an option. The texts make
 * promises about access, so they have to change together with the behavior they describe.
 */
import type { Environment } from '../catalogue.ts'

/**
 * `SIGN_IN_TEXTS` is a record over this union, so adding a provider here fails type checking until
 * its texts exist.
 */
export type SignInProvider = 'quickbooks' | 'square'

/**
 * Every field is required, so an entry can't leave out a text such as the notice about live data.
 */
interface SignInTexts {
  title: string
  introduction: string
  /**
   * Starts in lower case in each entry, because it continues a sentence and needs a lead-in before
   * it.
   */
  capabilities: string
  /**
   * Also a continuation in lower case. It names both the changes that need approval and the
   * actions that are never available.
   */
  approvals: string
  developerNote: string
  /**
   * Needs one description for each `Environment`. For QuickBooks, `sandbox` describes a test
   * company and `production` the live account.
   */
  options: Record<Environment, string>
  /**
   * Concerns live data only, so it belongs with the production choice and not with the sandbox.
   */
  productionNotice: { title: string; text: string }
  connect: string
}

/** Texts for each provider that explain what access the user grants by signing in. */
export const SIGN_IN_TEXTS: Record<SignInProvider, SignInTexts> = {
  quickbooks: {
    title: 'Connect QuickBooks Online',
    introduction:
      "Quorvin will connect securely through Intuit — you'll sign in to QuickBooks and approve access there. Nothing is shared until you approve.",
    capabilities:
      'read your invoices, customers, payments, and balances to answer questions and keep your Finance Desk current. Every answer comes from a live, receipt-backed read of your QuickBooks data.',
    approvals:
      'any change — like drafting an invoice — is always shown to you first and only happens after your explicit approval. Payroll, tax, journals, and money movement are never available.',
    developerNote:
      'Quorvin will request Intuit’s company-scoped Accounting API scope. That provider scope can authorize both reads and updates; this 01B Quorvin Runtime accepts reads only. Choose the environment containing the company you want Quorvin to read.',
    options: {
      sandbox: 'Use an Intuit developer test company. No live accounting data.',
      production: 'Connect the company’s live QuickBooks Online account.',
    },
    productionNotice: {
      title: 'Live company data',
      text: 'Quorvin reads are always receipt-backed. When the independent finance write flags are enabled and this connection is ready, a Finance Connection Admin may create an exact unsent invoice, safely update limited header fields with the current SyncToken, and approve provider-standard sends. Payment recording, journals, reconciliation, tax, payroll, and money movement remain unavailable.',
    },
    connect: 'Connect QuickBooks',
  },
  square: {
    title: 'Connect Square',
    introduction:
      "Quorvin will connect securely through Square — you'll sign in and approve access there. Nothing is shared until you approve.",
    capabilities:
      'read your customers, payments, invoices, balances, and locations to answer questions and keep your Finance Desk current.',
    approvals:
      'supported invoice changes are staged and shown to you first. Refunds, payouts, transfers, money movement, and arbitrary order changes are never available.',
    developerNote:
      'Quorvin requests seller read scopes and, when approved writes are enabled, the minimum invoice/order write scopes needed for exact draft creation and publish. After authorization, choose the active Square location Quorvin should use. Refunds, payouts, transfers, catalog administration, and arbitrary order changes remain unavailable.',
    options: {
      sandbox: 'Connect a Square developer test seller and test locations.',
      production: 'Connect the seller’s live Square merchant and locations.',
    },
    productionNotice: {
      title: 'Live seller data',
      text: 'Quorvin remains read-only unless the independent finance write flags are enabled. Approved Square writes are limited to exact Order→draft Invoice creation, safe version-bound draft header updates, and frozen publish approval; no refunds or money movement.',
    },
    connect: 'Connect Square',
  },
}
