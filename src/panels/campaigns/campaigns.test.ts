import { describe, expect, test } from 'vitest'
import { getAdConsole } from './brief/adConsole.ts'
import { getBudgetDetail, getPacingBadge, getPacingDescription, readPacing } from './brief/brief.ts'
import { groupByCompany, readCampaign, filterCampaigns } from './campaigns.ts'
import { readRow, getTotals } from './performance/performance.ts'
import { createPhotos, getRejectionReason, type PhotoRequests } from './photos.ts'
import { createAssetReader, createPartsReader } from './save-answer/saveAnswer.ts'
import { createImageReader } from './writes.ts'

const campaign = (fields: object) => readCampaign({ id: 1, ...fields })!

test.each([
  ['its own budget', { budget: '1000', platforms: [600, 399.5] }, ['Total Budget', '$1,000.00']],
  [
    'its own budget, with a mismatch to its channels',
    { budget: 1000, platforms: [600, 398] },
    ['Budget (mismatch)', '$1,000.00'],
  ],
  ['the sum of its channels', { budget: null, platforms: [300, 200] }, ['Total Budget', '$500.00']],
  ['none', { platforms: [] }, null],
])('total budget of a campaign: %s', (_, { platforms, ...fields }, line) => {
  const channels = platforms.map((budget, index) => ({ id: index + 1, budget }))
  expect(getBudgetDetail(campaign({ ...fields, platforms: channels }))).toEqual(line)
})

test.each([
  [{ pacing_status: 'on_track', pacing_pct: 0 }, 'ON TRACK', '+0.0% vs expected'],
  [{ pacing_status: 'under', pacing_pct: -3.04 }, 'UNDER PACE', '-3.0% vs expected'],
  [{ pacing_status: 'not_started' }, 'NOT STARTED', 'Pacing begins on the campaign start date.'],
  [{ pacing_status: 'constructor' }, 'PACING UNAVAILABLE', /^Add a positive budget/],
])('badge and description for the pacing %o', (fields, badge, line) => {
  const pacing = readPacing(fields)!
  expect(getPacingBadge(pacing)[0]).toBe(badge)
  expect(getPacingDescription(pacing)).toMatch(line)
})

test.each([
  ['spend and results', [{ spend: 10, clicks: 4, conversions: 2 }, { spend: 5 }], [15, 4, 2, 7.5]],
  ['results without spend', [{ conversions: 3 }], [null, null, 3, null]],
  ['spend without results', [{ spend: 10, conversions: 0 }], [10, null, 0, null]],
])('totals of reports with %s', (_, rows, totals) => {
  const { spend, clicks, conversions, cpl } = getTotals(
    rows.map((row) => readRow({ id: 1, ...row })!),
  )
  expect([spend, clicks, conversions, cpl]).toEqual(totals)
})

test('campaigns without a status are only listed under “All”, and archived ones aren’t listed', () => {
  const all = [
    campaign({}),
    campaign({ id: 2, status: 'paused' }),
    campaign({ id: 3, is_archived: '1' }),
  ]
  expect(filterCampaigns(all, 'all').map(({ id }) => id)).toEqual([1, 2])
  expect(filterCampaigns(all, 'planning')).toEqual([])
  expect(filterCampaigns(all, 'paused').map(({ id }) => id)).toEqual([2])
})

test('campaigns are grouped by client, and those without one come last', () => {
  const named = (id: number, company_name: string | null) => campaign({ id, company_name })
  const groups = groupByCompany([
    named(1, ''),
    named(2, 'Yard'),
    named(3, 'Bakery'),
    named(4, null),
  ])
  expect(groups.map(({ name, campaigns }) => [name, campaigns.length])).toEqual([
    ['Bakery', 1],
    ['Yard', 1],
    ['', 2],
  ])
})

test.each([
  ['google', null, '7', null],
  ['google', '44', null, '/aw/campaigns?ocid=&campaignId=&__c=44'],
  ['meta', 'act_77', null, '/adsmanager/manage/campaigns?act=77'],
  ['meta', '77', '8', '/adsmanager/manage/campaigns?act=77&selected_campaign_ids=8'],
  ['linkedin', '5', null, '/campaignmanager/accounts/5/campaigns/'],
  ['radio', '5', '6', null],
  ['google', '4&x=1', null, '/aw/campaigns?ocid=&campaignId=&__c=4%26x%3D1'],
])('link to the ad console of %s, account %s, campaign %s', (platform, account, id, end) => {
  const found = getAdConsole({ platform, external_account_id: account, external_campaign_id: id })
  if (end === null) expect(found).toBeNull()
  else expect(found?.url.endsWith(end)).toBe(true)
})

describe('verifying responses', () => {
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
    ['complete', picture, [7, 8], '/api/files/5/preview'],
    ['for another operation', { ...picture, operation_id: 'b' }, [7, 8], undefined],
    ['without a URL', { ...picture, original_url: '' }, [7, 8], undefined],
    ['without a file', { ...picture, file_id: 0 }, [7, 8], undefined],
  ])('verifying the response with a generated image: %s', (_, answer, photos, address) => {
    expect(createImageReader(photos)(answer)?.address).toBe(address)
  })
  test('an image that was generated from photos in another order is rejected', () => {
    expect(() => createImageReader([8, 7])(picture)).toThrow('selected photos was not confirmed')
  })

  const answer = { thread: 3, message: 9, content: 'A free look at the roof\n' }
  const hash = '0a'.repeat(32)
  const source = { source_thread_id: '3', source_message_id: '9', source_content_sha256: hash }
  test.each([
    ['exactly the message', {}, 1],
    ['shortened text', { content: answer.content.trim() }, undefined],
    ['from another message', { source_message_id: 8 }, undefined],
    ['invalid checksum', { source_content_sha256: hash.toUpperCase() }, undefined],
  ])('verifying a saved response of the assistant: %s', (_, fields, count) => {
    const asset = { id: 1, content: answer.content, ...source, ...fields }
    expect(createAssetReader(answer)({ asset })?.count).toBe(count)
  })
  test('saving a response in parts reports how many were saved and rejected', () => {
    const parts = { ...source, source_thread_id: 4, saved: 3, rejected_items: 2 }
    expect(createPartsReader(answer)(parts)?.text).toBe(
      '3 item(s) saved from message #9; 2 parser item(s) were rejected.',
    )
    expect(createPartsReader(answer)({ ...parts, saved: 0 })).toBeUndefined()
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
  const png = (size: number) => ({ size, type: 'image/png' })
  test.each([
    [[], [png(1)], null, /unavailable/],
    [[png(1)], [png(1), png(1)], limits, 'Choose up to 2 reference photos.'],
    [[], [{ size: 1, type: 'image/gif' }], limits, 'Choose JPEG, PNG or WebP photos.'],
    [[], [png(9 * MB)], limits, 'Each photo must be 8 MB or smaller.'],
    [[png(6 * MB)], [png(6 * MB)], limits, /combined limit/],
  ])('photos outside the limits are rejected with a reason', (known, added, allowed, why) => {
    expect(getRejectionReason(known, added, allowed)).toMatch(why)
  })

  const file = (name: string) => new File(['x'], name, { type: 'image/png' })
  const flushTasks = () => new Promise((done) => setTimeout(done))

  test('each reference photo is checked until it is ready, even if others fail', async () => {
    const looks: number[] = []
    let next = () => {}
    const service: PhotoRequests = {
      upload: async ({ name }) => {
        if (name === 'lost') throw new Error('No connection.')
        return name === 'roof' ? 1 : 2
      },
      async check(id) {
        looks.push(id)
        const isReady = looks.filter((each) => each === id).length > 1
        return { ready: isReady, failed: false, pending: !isReady, message: '' }
      },
      wait: () => new Promise((done) => (next = done)),
    }
    const photos = createPhotos(service)
    const states = () => photos.store.getState().photos.map(({ state }) => state)
    await photos.upload([file('lost'), file('roof')], limits)
    await flushTasks()
    expect(states()).toEqual(['error', 'checking'])

    // A removed photo must not reappear when the pending check ends.
    photos.remove(photos.store.getState().photos[0]!.key)
    photos.choose({ id: 2, title: 'Van', name: 'van.png', size: 1, mime: 'image/png' }, limits)
    photos.choose({ id: 1, title: 'Roof', name: 'roof', size: 1, mime: 'image/png' }, limits)
    expect(photos.store.getState().message).toBe('That photo is already selected.')
    next()
    await flushTasks()
    expect(states()).toEqual(['ready', 'checking'])
    next()
    await flushTasks()
    expect(states()).toEqual(['ready', 'ready'])
  })
})
