/*
 * Checks the campaign panel's calculations, its ad platform links, its readers of service
 * responses and its selection of reference photos. Most tests are tables whose rows hold a title
 * or input and the expected result. Campaigns, pacing and report rows are built by passing partial
 * objects through the real readers, so the defaults for absent fields are tested along with the
 * calculations. No network is needed: responses are plain objects, and the polling test supplies
 * its own photo service whose waiting time it ends by hand.
 */
import { describe, expect, test } from 'vitest'
import { createImageResponseReader } from './assets/generateAssets.ts'
import type { PhotoRequests } from './assets/photoRequests.ts'
import { getAdConsoleLink } from './brief/adConsole.ts'
import {
  getBudgetRow,
  getBudgetPacingBadge,
  getPacingDescription,
  readPacing,
} from './brief/brief.ts'
import { groupCampaignsByCompany, readCampaign, filterCampaignsByStatus } from './campaigns.ts'
import { readPerformanceRow, getPerformanceTotals } from './performance/performance.ts'
import { createPhotoSelection, getPhotoRejectionReason } from './assets/photoSelection.ts'
import {
  createSavedAssetReader,
  createSavedPartsReader,
} from './save-answer/saveAnswerToCampaign.ts'

/**
 * The default ID comes before the spread, so a test can replace it when it needs several
 * campaigns.
 */
const buildCampaign = (fields: object) => readCampaign({ id: 1, ...fields })!

// In the first row the channels add up to 999.5, which is within the tolerance of 1 and therefore
// no mismatch. In the second they add up to 998.
test.each([
  [
    'the campaign’s own budget',
    { budget: '1000', platforms: [600, 399.5] },
    ['Total Budget', '$1,000.00'],
  ],
  [
    'marked as a mismatch if the channels’ budgets have another sum',
    { budget: 1000, platforms: [600, 398] },
    ['Budget (mismatch)', '$1,000.00'],
  ],
  [
    'the sum of its channels’ budgets if it has none of its own',
    { budget: null, platforms: [300, 200] },
    ['Total Budget', '$500.00'],
  ],
  ['not shown if there is none', { platforms: [] }, ['Total Budget', null]],
])('budget in a campaign’s brief: %s', (_, { platforms, ...fields }, line) => {
  // The table lists channels as bare budgets. Here they become channel records with the IDs 1, 2
  // and so on.
  const channels = platforms.map((budget, index) => ({ id: index + 1, budget }))
  expect(getBudgetRow(buildCampaign({ ...fields, platforms: channels }))).toEqual(line)
})

// The rows without a percentage test the fallback to the status. `constructor` stands for a status
// the panel doesn't know and would be found by a careless lookup in a plain object.
test.each([
  [{ pacing_status: 'on_track', pacing_pct: 0 }, 'ON TRACK', '+0.0% vs expected'],
  [{ pacing_status: 'under', pacing_pct: -3.04 }, 'UNDER PACE', '-3.0% vs expected'],
  [{ pacing_status: 'not_started' }, 'NOT STARTED', 'Pacing begins on the campaign start date.'],
  [{ pacing_status: 'constructor' }, 'PACING UNAVAILABLE', /^Add a positive budget/],
])('the pacing card shows a badge and a description for %o', (fields, badge, line) => {
  const pacing = readPacing(fields)!
  expect(getBudgetPacingBadge(pacing)[0]).toBe(badge)
  expect(getPacingDescription(pacing)).toMatch(line)
})

// The last total is the cost per conversion: 10 + 5 = 15 spent on 2 conversions gives 7.5. It is
// null if the spend is unknown or there are 0 conversions, so nothing is divided by zero. A figure
// that no row contains stays null instead of becoming 0.
test.each([
  [
    'spend, clicks and conversions',
    [{ spend: 10, clicks: 4, conversions: 2 }, { spend: 5 }],
    [15, 4, 2, 7.5],
  ],
  ['conversions, but no spend', [{ conversions: 3 }], [null, null, 3, null]],
  ['spend, but no conversions', [{ spend: 10, conversions: 0 }], [10, null, 0, null]],
])('performance totals of a campaign whose reports contain %s', (_, rows, totals) => {
  const { spend, clicks, conversions, cpl } = getPerformanceTotals(
    rows.map((row) => readPerformanceRow({ id: 1, ...row })!),
  )
  expect([spend, clicks, conversions, cpl]).toEqual(totals)
})

test('campaigns without a status are only listed under “All”, and archived ones aren’t listed', () => {
  // The first campaign has no status, and the last one is marked as archived by the text "1"
  // instead of a boolean.
  const all = [
    buildCampaign({}),
    buildCampaign({ id: 2, status: 'paused' }),
    buildCampaign({ id: 3, is_archived: '1' }),
  ]
  expect(filterCampaignsByStatus(all, 'all').map(({ id }) => id)).toEqual([1, 2])
  expect(filterCampaignsByStatus(all, 'planning')).toEqual([])
  expect(filterCampaignsByStatus(all, 'paused').map(({ id }) => id)).toEqual([2])
})

test('campaigns are grouped by client, and those without one come last', () => {
  // Clients are passed both as an empty text and as null, because the two must end up in one
  // group.
  const buildCampaignForClient = (id: number, company_name: string | null) =>
    buildCampaign({ id, company_name })
  const groups = groupCampaignsByCompany([
    buildCampaignForClient(1, ''),
    buildCampaignForClient(2, 'Yard'),
    buildCampaignForClient(3, 'Bakery'),
    buildCampaignForClient(4, null),
  ])
  expect(groups.map(({ name, campaigns }) => [name, campaigns.length])).toEqual([
    ['Bakery', 1],
    ['Yard', 1],
    ['', 2],
  ])
})

// An account is required but a campaign isn't, so a missing campaign leaves its part of the
// address empty or out. The last row checks that `&` and `=` in an ID are escaped and can't add
// parameters to the link.
test.each([
  ['google', null, '7', null],
  ['google', '44', null, '/aw/campaigns?ocid=&campaignId=&__c=44'],
  ['meta', 'act_77', null, '/adsmanager/manage/campaigns?act=77'],
  ['meta', '77', '8', '/adsmanager/manage/campaigns?act=77&selected_campaign_ids=8'],
  ['linkedin', '5', null, '/campaignmanager/accounts/5/campaigns/'],
  ['radio', '5', '6', null],
  ['google', '4&x=1', null, '/aw/campaigns?ocid=&campaignId=&__c=4%26x%3D1'],
])(
  'link from a channel to its ad platform: %s, account %s, campaign %s',
  (platform, account, id, end) => {
    const found = getAdConsoleLink({
      platform,
      external_account_id: account,
      external_campaign_id: id,
    })
    // Only the end is compared because the start of the address comes from environment variables.
    if (end === null) expect(found).toBeNull()
    else expect(found?.url.endsWith(end)).toBe(true)
  },
)

describe('verifying responses', () => {
  // A complete response, from which the rejected cases each change one field. Its `download_url`
  // is blank, so the accepted case also shows that the address is then taken from `original_url`.
  const picture = {
    success: true,
    operation_id: 'a',
    tool_result: {
      status: 'succeeded',
      verification_level: 'postcondition_verified',
      operation_id: 'a',
    },
    asset_id: 4,
    file_id: 5,
    sha256: 'f'.repeat(64),
    download_url: ' ',
    original_url: '/api/files/5/preview',
    reference_file_ids: [7, 8],
  }
  test.each([
    ['accepted if it is complete', picture, [7, 8], '/api/files/5/preview'],
    [
      'rejected if it belongs to another operation',
      { ...picture, operation_id: 'b' },
      [7, 8],
      undefined,
    ],
    ['rejected without an image URL', { ...picture, original_url: '' }, [7, 8], undefined],
    ['rejected without a file ID', { ...picture, file_id: 0 }, [7, 8], undefined],
  ])('a response with a generated image is %s', (_, answer, photos, address) => {
    expect(createImageResponseReader(photos)(answer)?.address).toBe(address)
  })
  // The response lists the photos 7 and 8. Unlike the other rejections, which return undefined,
  // this one throws, so that the user can be told the reason.
  test('a generated image is rejected if the service used the reference photos in another order', () => {
    expect(() => createImageResponseReader([8, 7])(picture)).toThrow(
      'selected photos was not confirmed',
    )
  })

  // The line break at the end matters: it is what makes the trimmed text in the table below differ
  // from the message.
  const answer = { thread: 3, message: 9, content: 'A free look at the roof\n' }
  // Contains a letter, as otherwise the uppercase version would be the same text.
  const hash = '0a'.repeat(32)
  // The IDs are texts here but numbers in `answer`, and they must still match.
  const source = { source_thread_id: '3', source_message_id: '9', source_content_sha256: hash }
  test.each([
    ['accepted if it matches the message', {}, 1],
    ['rejected if the text was trimmed', { content: answer.content.trim() }, undefined],
    ['rejected if it belongs to another message', { source_message_id: 8 }, undefined],
    [
      'rejected if its hash isn’t in lowercase',
      { source_content_sha256: hash.toUpperCase() },
      undefined,
    ],
  ])(
    'saving an assistant response to a campaign: the service’s confirmation is %s',
    (_, fields, count) => {
      // `fields` comes last so that a row can overwrite the matching values.
      const asset = { id: 1, content: answer.content, ...source, ...fields }
      expect(createSavedAssetReader(answer)({ asset })?.count).toBe(count)
    },
  )
  test('after an assistant response was saved in parts, a message says how many parts were saved and how many were rejected', () => {
    const parts = { ...source, source_thread_id: 4, saved: 3, rejected_items: 2 }
    expect(createSavedPartsReader(answer)(parts)?.text).toBe(
      '3 item(s) saved from message #9; 2 parser item(s) were rejected.',
    )
    // A confirmation that nothing was saved doesn't count as a success.
    expect(createSavedPartsReader(answer)({ ...parts, saved: 0 })).toBeUndefined()
  })
})

describe('reference photos', () => {
  const MB = 1024 ** 2
  const limits = {
    limit: 2,
    accepted_mimes: ['image/png'],
    max_bytes: 8 * MB,
    max_total_bytes: 10 * MB,
  }
  const buildPngInfo = (size: number) => ({ size, type: 'image/png' })
  // Each row breaks a single rule. In the last one, both photos of 6 MB are below the limit of 8
  // MB each, but together they have 12 MB and exceed the 10 MB allowed in total.
  test.each([
    [[], [buildPngInfo(1)], null, /unavailable/],
    [
      [buildPngInfo(1)],
      [buildPngInfo(1), buildPngInfo(1)],
      limits,
      'Choose up to 2 reference photos.',
    ],
    [[], [{ size: 1, type: 'image/gif' }], limits, 'Choose JPEG, PNG or WebP photos.'],
    [[], [buildPngInfo(9 * MB)], limits, 'Each photo must be 8 MB or smaller.'],
    [[buildPngInfo(6 * MB)], [buildPngInfo(6 * MB)], limits, /combined limit/],
  ])(
    'reference photos are rejected with a reason if they exceed the limits or the limits aren’t loaded',
    (existing, added, allowed, why) => {
      expect(getPhotoRejectionReason(existing, added, allowed)).toMatch(why)
    },
  )

  const buildPngFile = (name: string) => new File(['x'], name, { type: 'image/png' })
  // A timer only fires after the promise callbacks that are already queued, so the selection has
  // finished its current step by then.
  const flushTasks = () => new Promise((done) => setTimeout(done))

  test('the status of each uploaded reference photo is polled until the photo is ready, even if other uploads fail', async () => {
    const looks: number[] = []
    // Ends the current wait between two checks. Each call of `wait` replaces it, so it has to be
    // called again for every round.
    let next = () => {}
    const service: PhotoRequests = {
      upload: async ({ name }) => {
        if (name === 'lost') throw new Error('No connection.')
        return name === 'roof' ? 1 : 2
      },
      async check(id) {
        looks.push(id)
        // A photo is pending at its first check and ready from its second one on. Checks are
        // counted per photo.
        const isReady = looks.filter((each) => each === id).length > 1
        return { ready: isReady, failed: false, pending: !isReady, message: '' }
      },
      wait: () => new Promise((done) => (next = done)),
    }
    const photos = createPhotoSelection(service)
    const states = () => photos.store.getState().photos.map(({ state }) => state)
    // Must not throw although one of the two uploads fails.
    await photos.upload([buildPngFile('lost'), buildPngFile('roof')], limits)
    await flushTasks()
    expect(states()).toEqual(['error', 'checking'])

    // A removed photo must not reappear when the pending check ends.
    photos.remove(photos.store.getState().photos[0]!.key)
    photos.choose({ id: 2, title: 'Van', name: 'van.png', size: 1, mime: 'image/png' }, limits)
    // Has the ID that the service gave to the uploaded photo, so it is a duplicate even though it
    // was chosen in another way.
    photos.choose({ id: 1, title: 'Roof', name: 'roof', size: 1, mime: 'image/png' }, limits)
    expect(photos.store.getState().message).toBe('That photo is already selected.')
    next()
    await flushTasks()
    // This round was the second check for the roof but only the first for the van, which was added
    // during the wait. The van needs one more round.
    expect(states()).toEqual(['ready', 'checking'])
    next()
    await flushTasks()
    expect(states()).toEqual(['ready', 'ready'])
  })
})
