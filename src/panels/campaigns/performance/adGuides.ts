import type { ImportGuide } from '../../../kit/ui/index.ts'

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
        'Start with the last 7 or 14 full days, ending yesterday. Use the column editor to add the columns in the checklist below. Keep the headings in English, and use the same currency as your QV campaign budget.',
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
    note: 'Choose the conversion action that matches your goal. Attribution can produce fractions of conversions. QV stores whole numbers only and marks the rest for review instead of rounding them.',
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
        'On a computer, open the ads manager, go to the campaigns table for your ad account, and filter it to the campaign. Use the performance report, not the export for creating ads or your page’s insights.',
      ],
      [
        'Set dates and columns',
        'Choose full days, ending yesterday. Add campaign name, impressions, link clicks and amount spent. Add leads or purchases only if that’s what your goal measures.',
      ],
      [
        'Break down by day',
        'Break the table down by day. Leave out age, placement and device in a first report.',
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
    note: 'What the platform calls “results” may be clicks, views or leads, depending on the objective. They aren’t necessarily sales. Tell QV what the result measures, and use the same currency as the account.',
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
        'Set the time range to full days. Export from the campaigns, ad sets or ads view: the export for the whole account isn’t broken down by day.',
      ],
      [
        'Set the export columns',
        'Export ad set performance (in older accounts, campaign performance) with the fields in the checklist, broken down by day. Include conversions only if conversion tracking measures your goal.',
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
    note: 'Use one reporting level per period: never upload both ad set totals and ad totals for the same dates. Keep the column headings in English, and use the campaign budget’s currency.',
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
        'Sign in to your business account on a computer, choose the location and open the ad performance dashboard.',
      ],
      [
        'Match the reporting period',
        'Choose the dates and note the exact first and last day, the ad spend and the ad clicks. Write down impressions and attributed leads only if the dashboard shows them.',
      ],
      [
        'Keep the source report',
        'Save a downloadable report, or ask your Yelp representative for one. QV can’t read Yelp’s own CSV files, and a bill isn’t a performance report.',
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
    note: 'Customer actions, page views and leads for the whole business didn’t necessarily come from paid ads. Keep them separate in your goal or notes, and never enter totals for the same dates twice.',
  },
]
