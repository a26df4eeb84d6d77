import type { IntegrationObservation } from './facts.ts'

type Fields = Record<string, unknown>

/** Where the displayed records of a connected service come from, and how current they are. */
export interface RecordsMeta {
  scope?: string | null
  provider?: string | null
  coverage?: unknown
  synced_at?: string | null
  stale?: unknown
}

export interface ActivityEntry {
  observed_at?: unknown
  scope?: unknown
  summary?: { records?: Fields[] | null } | null
}

const RECORD_FIELDS = [
  'id',
  'provider_id',
  'name',
  'number',
  'status',
  'assignee',
  'owner',
  'group',
  'updated_at',
  'created_at',
  'due_at',
  'email',
  'phone',
  'path',
  'visibility',
  'language',
  'project',
  'workflow',
  'priority',
  'sales_rep',
  'assigned_by',
  'reporter',
  'days_in_status',
  'comments_count',
]

/**
 * Describes the displayed records of a connected service for the assistant. Only the selected
 * record includes its details.
 */
export function buildIntegrationRecordsObservation(
  meta: RecordsMeta | null | undefined,
  records: readonly Fields[],
  selectedId: unknown = null,
): IntegrationObservation {
  const coverage = meta?.coverage
  return {
    kind: 'integration',
    label: meta?.scope || meta?.provider || 'Saved records',
    total: records.length,
    coverage: typeof coverage === 'string' ? coverage : JSON.stringify(coverage ?? {}),
    sources: [{ synced_at: meta?.synced_at ?? null, stale: Boolean(meta?.stale) }],
    records: records.map((record) => ({
      ...pickNonEmptyFields(record, RECORD_FIELDS),
      ...(selectedId !== null &&
        record['id'] === selectedId &&
        getDescriptionFieldsAndComments(record)),
    })),
  }
}

export function buildRecentActivityObservation(
  entries: readonly ActivityEntry[],
): IntegrationObservation {
  const records = entries.flatMap(({ observed_at, scope, summary }) =>
    (summary?.records ?? []).map((record) => ({
      ...pickNonEmptyFields(record, ['id', 'name', 'status', 'assignee']),
      observed_at,
      scope,
    })),
  )
  return {
    kind: 'integration',
    label: 'Recent activity',
    records,
    total: records.length,
    coverage: 'Loaded retained provider activity, not all changes in the provider.',
  }
}

const getDescriptionFieldsAndComments = (record: Fields): Fields => ({
  description: record['description'] ?? '',
  details: JSON.stringify(record['fields'] ?? []),
  comments: JSON.stringify(record['comments'] ?? []),
})

const pickNonEmptyFields = (record: Fields, names: readonly string[]): Fields =>
  Object.fromEntries(
    names
      .filter((name) => record[name] !== undefined && record[name] !== '')
      .map((name) => [name, record[name]]),
  )
