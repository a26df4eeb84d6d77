import { expect, test } from 'vitest'
import {
  buildIntegrationRecordsObservation,
  buildRecentActivityObservation,
} from './integrationRecords.ts'

test('the assistant only receives the details of the selected integration record', () => {
  const records = [
    { id: 1, name: 'Roof', secret: 'x', description: 'Steep' },
    { id: 2, status: null, fields: [{ name: 'Size' }] },
  ]
  const meta = { scope: '', provider: 'jira', coverage: { pages: 2 }, synced_at: 'now', stale: 1 }
  expect(buildIntegrationRecordsObservation(meta, records, 2)).toEqual({
    kind: 'integration',
    label: 'jira',
    total: 2,
    coverage: '{"pages":2}',
    sources: [{ synced_at: 'now', stale: true }],
    records: [
      { id: 1, name: 'Roof' },
      { id: 2, status: null, description: '', details: '[{"name":"Size"}]', comments: '[]' },
    ],
  })
  expect(buildIntegrationRecordsObservation(null, [])).toMatchObject({
    label: 'Saved records',
    coverage: '{}',
    sources: [{ synced_at: null, stale: false }],
  })
})

test('the recent activity for the assistant lists the records of all activity entries, each with its time', () => {
  const entries = [
    {
      observed_at: 'mon',
      scope: 'jobs',
      summary: { records: [{ id: 1, name: 'Roof', email: 'x' }] },
    },
    { observed_at: 'tue', scope: 'jobs', summary: null },
  ]
  expect(buildRecentActivityObservation(entries)).toMatchObject({
    total: 1,
    records: [{ id: 1, name: 'Roof', observed_at: 'mon', scope: 'jobs' }],
  })
})
