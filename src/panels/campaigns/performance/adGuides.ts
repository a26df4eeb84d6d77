/*
 * Holds the step-by-step texts that tell a user how to get results out of an ad platform. The
 * Google, Meta and LinkedIn guides end in choosing a CSV file, while the Yelp guide ends in typing
 * numbers into the reported totals form. Each step is a pair of a title and an instruction, and
 * `columns` is the checklist that some steps refer to. The guides repeat the same rules, such as
 * one reporting level per period and no dates entered twice, because overlapping figures would
 * count the same spend more than once.
 */
import type { ImportGuide } from '../../../kit/ui/index.ts'

/**
 * Vite exposes variables with the `VITE_` prefix to browser code and fills in their values at
 * build time, so a changed address needs a new build, and nothing confidential belongs in them.
 * The cast makes a lookup give `string | undefined`, since a variable may not be set. The texts
 * below also depend on wording elsewhere: the Yelp steps quote the heading "Enter reported totals"
 * and the "Other" channel, both of which appear in the totals form, so rename them together.
 * Leaving missing values blank matches that form too, where blank is stored as null and not as 0.
 */
const env = import.meta.env as Record<string, string | undefined>

/** Instructions for exporting reports from common ad platforms. */
export const AD_GUIDES: readonly ImportGuide[] = [
  {
    id: 'google',
    name: 'Google Ads',
    subtitle: 'Daily campaign performance · CSV',
    url: env['VITE_GOOGLE_ADS'],
    help: env['VITE_GOOGLE_ADS_HELP'],
    steps: [
      [
        'Find your campaign',
        'On a computer, open the ad account and its list of campaigns. Filter it to the campaign you want to review in Quorvin.',
      ],
      [
        'Choose dates and columns',
        'Start with the last 7 or 14 full days, ending yesterday. In the column editor, add the columns from the checklist below. Keep the headings in English, and use the same currency as your QV campaign budget.',
      ],
      [
        'Show each day',
        'Segment the table by day. Use one reporting level: don’t mix campaign totals with ad group or ad totals. For longer ranges, use the report editor and add the day as a row.',
      ],
      [
        'Export, then bring it back',
        'Download the table as an Excel CSV and choose it here. QV shows how many rows were imported, skipped or need review.',
      ],
    ],
    columns: ['Campaign', 'Day', 'Impr.', 'Clicks', 'Cost', 'Conversions'],
    note: 'Choose the conversion action that matches your goal. Attribution can produce fractional conversions. QV only stores whole numbers, so it marks fractions for review instead of rounding them.',
  },
  {
    id: 'meta',
    name: 'Facebook & Instagram',
    subtitle: 'Meta Ads Manager · CSV',
    url: env['VITE_META_ADS'],
    help: env['VITE_META_ADS_HELP'],
    steps: [
      [
        'Open the reporting table',
        'On a computer, open the ads manager, go to the campaigns table for your ad account, and filter it to your campaign. Use the performance report, not your page’s insights or the export for creating ads.',
      ],
      [
        'Set dates and columns',
        'Choose full days, ending yesterday. Add campaign name, impressions, link clicks and amount spent. Add leads or purchases only if that’s what your goal measures.',
      ],
      [
        'Break down by day',
        'Break the table down by day. Leave age, placement, and device out of your first report.',
      ],
      [
        'Export and import',
        'Export the table data as CSV, come back to this campaign’s Performance tab and choose the file. Check the import results before you ask QV to review them.',
      ],
    ],
    columns: [
      'Campaign name',
      'Day / Reporting starts',
      'Impressions',
      'Link clicks',
      'Amount spent',
      'Leads OR Purchases',
    ],
    note: 'On this platform, “results” can mean clicks, views, or leads, depending on your objective. They aren’t necessarily sales. Tell QV what the results measure, and use the same currency as your ad account.',
  },
  {
    id: 'linkedin',
    name: 'LinkedIn Ads',
    subtitle: 'Campaign Manager · daily CSV',
    url: `${env['VITE_LINKEDIN_ADS']}/campaignmanager`,
    help: env['VITE_LINKEDIN_ADS_HELP'],
    steps: [
      [
        'Find the right account',
        'On a computer, open the campaign manager for your ad account. Filter to the campaigns or ad sets that belong to this QV campaign.',
      ],
      [
        'Choose the dates',
        'Choose a date range of full days. Export from the campaigns, ad sets, or ads view. The export for the whole account isn’t broken down by day.',
      ],
      [
        'Set the export columns',
        'Export ad set performance (campaign performance in older accounts) by day, with the fields in the checklist. Include conversions only if your conversion tracking measures your goal.',
      ],
      [
        'Download and upload',
        'Download the CSV, come back to this campaign’s Performance section and choose the file. Check rejected or overlapping rows before you rely on the totals.',
      ],
    ],
    columns: [
      'Start Date / Date',
      'Campaign / Ad Set Name',
      'Impressions',
      'Clicks',
      'Total Spent',
      'Conversions',
    ],
    note: 'Use one reporting level per period. Never upload both ad set totals and ad totals for the same dates. Keep the column headings in English, and use the same currency as your campaign budget.',
  },
  {
    id: 'yelp',
    name: 'Yelp Ads',
    subtitle: 'Ad dashboard · enter reported totals',
    url: env['VITE_YELP_ADS'],
    help: env['VITE_YELP_ADS_HELP'],
    steps: [
      [
        'Find your ad results',
        'On a computer, sign in to your business account, choose your location, and open the ad performance dashboard.',
      ],
      [
        'Match the reporting period',
        'Choose your dates, then write down the exact first and last day, the ad spend, and the ad clicks. Include impressions and attributed leads only if the dashboard shows them.',
      ],
      [
        'Keep the source report',
        'If you can download a report, save it. Otherwise, ask your Yelp representative for one. QV can’t read Yelp’s own CSV files, and a bill isn’t a performance report.',
      ],
      [
        'Enter the numbers in QV',
        'Use “Enter reported totals” below. Choose the “Other” channel you created for Yelp, and enter the same dates and the numbers you have. Leave missing values blank, save once, then ask QV to review them against your goal.',
      ],
    ],
    columns: [
      'Reporting dates',
      'Ad spend',
      'Ad clicks',
      'Ad impressions, if available',
      'Attributed leads, if available',
    ],
    note: 'Customer actions, page views, and leads for your whole business may not come from paid ads. Track them separately in your goal or notes, and never enter totals for the same dates twice.',
  },
]
