import { useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  Failures,
  FieldGrid,
  SearchField,
  SelectField,
  useTellFound,
} from '../../../kit/ui/index.ts'
import {
  CHOICES_AT_ONCE,
  loadChoices,
  RESOURCE_KINDS,
  type ChoiceQuery,
  type ResourceKind,
} from './resources.ts'

export interface PickedResource {
  query: ChoiceQuery
  chosen: number | null
}

export const NOTHING_PICKED: PickedResource = {
  query: { kind: 'file', search: '', offset: 0 },
  chosen: null,
}

interface ResourcePickerProps {
  projectId: number
  /** Kept when the picker is closed and reopened. */
  picked: PickedResource
  onPick: (picked: PickedResource) => void
  busy: boolean
  /** Returns whether it worked. */
  onShare: (kind: ResourceKind, id: number, name: string | undefined) => Promise<boolean>
}

/** Selects one of the user's items to share it with a project. */
export function ResourcePicker(props: ResourcePickerProps) {
  const { projectId, picked, onPick, busy, onShare } = props
  const { query, chosen } = picked
  const choices = useLoad(
    ['resource choices', projectId, query],
    (signal) => loadChoices(projectId, query, signal),
    { keepOld: true },
  )
  const { items = [], more = false } = choices.data ?? {}
  useTellFound(choices.outdated ? undefined : choices.data?.items.length, query.search, more)
  const ask = (part: Partial<ChoiceQuery>) =>
    onPick({ query: { ...query, offset: 0, ...part }, chosen: null })
  const share = async () => {
    const name = items.find(({ id }) => id === chosen)?.name
    if (chosen !== null && (await onShare(query.kind, chosen, name)))
      onPick({ query, chosen: null })
  }
  return (
    <div className="qv-resource-picker qv-shape-container">
      <FieldGrid columns={2}>
        <SelectField<ResourceKind>
          label="Choose from"
          options={RESOURCE_KINDS}
          disabled={busy}
          value={query.kind}
          onChange={(kind) => ask({ kind })}
        />
        <SearchField
          label="Search by name"
          placeholder="Search your saved items…"
          restMs={150}
          disabled={busy}
          value={query.search}
          onChange={(search) => ask({ search })}
        />
        <SelectField<number | null>
          label="Saved item"
          className="qv-field-wide"
          help={choices.data && items.length === 0 && nothingFor(query)}
          disabled={busy || choices.outdated || choices.loading}
          options={[
            { value: null, label: 'Select an item…' },
            ...items.map(({ id, name, revision }) => ({
              value: id,
              label: revision ? `${name} · version ${revision}` : name,
            })),
          ]}
          value={chosen}
          onChange={(id) => onPick({ query, chosen: id })}
        />
      </FieldGrid>
      <Failures load={choices} />
      <div className="qv-resource-tools">
        {query.offset > 0 && (
          <Button
            size="small"
            onClick={() => ask({ offset: Math.max(0, query.offset - CHOICES_AT_ONCE) })}
          >
            Previous
          </Button>
        )}
        {more && (
          <Button size="small" onClick={() => ask({ offset: query.offset + CHOICES_AT_ONCE })}>
            More
          </Button>
        )}
        <Button
          tone="primary"
          size="small"
          busy={busy}
          disabled={chosen === null}
          onClick={() => void share()}
        >
          {busy ? 'Sharing…' : 'Share with project'}
        </Button>
      </div>
    </div>
  )
}

const nothingFor = ({ search }: ChoiceQuery) =>
  search ? 'Nothing matches.' : 'There’s nothing to share yet.'
