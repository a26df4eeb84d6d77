import type { ImportGuide } from '../../../kit/ui/index.ts'

const addresses = import.meta.env as Record<string, string | undefined>

/** How reports come out of the usual ad services. */
export const AD_GUIDES: readonly ImportGuide[] = [
  {
    id: 'google',
    name: 'Google Ads',
    subtitle: 'Daily campaign performance · CSV',
    url: addresses['VITE_GOOGLE_ADS'],
    help: addresses['VITE_GOOGLE_ADS_HELP'],
    steps: [
      [
        'Find your campaign',
        'On a computer, open the ad account and its list of campaigns. Filter it to the campaign that you want to review in Quorvin.',
      ],
      [
        'Choose dates and columns',
        'Start with 7 or 14 completed days that end yesterday. Add the columns of the checklist below with the column editor. Keep the headings in English, and the currency of your QV campaign budget.',
      ],
      [
        'Show each day',
        'Segment the table by day. Keep one reporting level: no campaign totals beside those of ad groups or ads. For longer ranges, use the report editor with the day as a row.',
      ],
      [
        'Export, then bring it back',
        'Download the table as an Excel CSV and choose it here. QV shows how many rows were imported, skipped or need review.',
      ],
    ],
    columns: ['Campaign', 'Day', 'Impr.', 'Clicks', 'Cost', 'Conversions'],
    note: 'Choose the conversion action that matches your goal. Attribution can give fractions of conversions; QV stores whole numbers only and marks others for review rather than rounding them.',
  },
  {
    id: 'meta',
    name: 'Facebook & Instagram',
    subtitle: 'Meta Ads Manager · CSV',
    url: addresses['VITE_META_ADS'],
    help: addresses['VITE_META_ADS_HELP'],
    steps: [
      [
        'Open the reporting table',
        'On a computer, open the ads manager’s table of campaigns for your ad account, filtered to the campaign. Use the performance report, not the export for creating ads or the insights of a page.',
      ],
      [
        'Set dates and columns',
        'Choose completed dates that end yesterday. Add campaign name, impressions, link clicks and amount spent. Add leads or purchases only when that is what your goal measures.',
      ],
      [
        'Break down by day',
        'Break the table down by day. Leave out age, placement and device in a first report.',
      ],
      [
        'Export and import',
        'Export the table data as CSV, come back to this campaign’s Performance tab and choose the file. Check the result of the import before you ask QV to review it.',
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
    note: 'What the platform calls “results” may be clicks, views or leads, depending on the objective, and they aren’t automatically sales. Tell QV what the chosen result measures, and keep the account’s currency the same.',
  },
  {
    id: 'linkedin',
    name: 'LinkedIn Ads',
    subtitle: 'Campaign Manager · daily CSV',
    url: `${addresses['VITE_LINKEDIN_ADS']}/campaignmanager`,
    help: addresses['VITE_LINKEDIN_ADS_HELP'],
    steps: [
      [
        'Find the right account',
        'On a computer, open the campaign manager for your ad account. Filter to the campaigns or ad sets that this QV campaign stands for.',
      ],
      [
        'Choose the dates',
        'Set the time range to completed dates. Use the view of campaigns, ad sets or ads: the export of the whole account has no days.',
      ],
      [
        'Set the export columns',
        'Export the performance of ad sets, in older accounts that of campaigns, with the fields of the checklist and broken down by day. Include conversions only when conversion tracking measures your goal.',
      ],
      [
        'Download and upload',
        'Download the CSV, come back to this campaign’s Performance section and choose the file. Look at rejected or overlapping rows before you rely on the totals.',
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
    note: 'One reporting level for each period: never upload the totals of ad sets and their ads for the same dates. Keep the column headings in English and the currency of the campaign’s budget.',
  },
  {
    id: 'yelp',
    name: 'Yelp Ads',
    subtitle: 'Ad dashboard · enter reported totals',
    url: addresses['VITE_YELP_ADS'],
    help: addresses['VITE_YELP_ADS_HELP'],
    steps: [
      [
        'Find your ad results',
        'Sign in to your business account on a computer, choose the location and open the dashboard of your ads’ performance.',
      ],
      [
        'Match the reporting period',
        'Choose the dates and note the exact first and last day, the ad spend and the ad clicks. Write down impressions and attributed leads only when the dashboard gives them.',
      ],
      [
        'Keep the source report',
        'Keep a report that can be downloaded, or ask your Yelp representative for one. QV knows no CSV format of Yelp’s own, and a bill isn’t a performance report.',
      ],
      [
        'Enter the numbers in QV',
        'Use “Enter reported totals” below. Choose the channel that you have made for Yelp as Other, and enter the same dates and the numbers that you have. Leave missing values blank, save once, then ask QV to review them against your goal.',
      ],
    ],
    columns: [
      'Reporting dates',
      'Ad spend',
      'Ad clicks',
      'Ad impressions, if available',
      'Attributed leads, if available',
    ],
    note: 'Customer actions, page views and leads of the whole business didn’t necessarily come from paid ads. Keep that apart in your goal or notes, and never enter the same dates again after their totals are in.',
  },
]
