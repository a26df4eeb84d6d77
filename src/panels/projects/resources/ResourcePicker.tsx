import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  Failures,
  FieldGrid,
  SearchField,
  Select,
  SelectField,
} from '../../../kit/ui/index.ts'
import {
  CHOICES_AT_ONCE,
  loadChoices,
  RESOURCE_KINDS,
  type ChoiceQuery,
  type ResourceKind,
} from './resources.ts'

interface ResourcePickerProps {
  projectId: number
  busy: boolean
  /** Tells whether it worked. */
  onShare: (kind: ResourceKind, id: number) => Promise<boolean>
}

/** Chooses something that the user has, to share it with a project. */
export function ResourcePicker({ projectId, busy, onShare }: ResourcePickerProps) {
  const [query, setQuery] = useState<ChoiceQuery>({ kind: 'file', search: '', offset: 0 })
  const [chosen, setChosen] = useState<number | null>(null)
  const choices = useLoad(
    ['resource choices', projectId, query],
    (signal) => loadChoices(projectId, query, signal),
    { keepOld: true },
  )
  const { items = [], more = false } = choices.data ?? {}
  const ask = (part: Partial<ChoiceQuery>) => {
    setChosen(null)
    setQuery({ ...query, offset: 0, ...part })
  }
  const share = async () => {
    if (chosen !== null && (await onShare(query.kind, chosen))) setChosen(null)
  }
  return (
    <div className="qv-resource-picker qv-shape-container">
      <FieldGrid columns={2}>
        <SelectField<ResourceKind>
          label="Choose from"
          options={RESOURCE_KINDS}
          value={query.kind}
          onChange={(kind) => ask({ kind })}
        />
        <SearchField
          label="Search by name"
          placeholder="Search your saved items…"
          restMs={150}
          value={query.search}
          onChange={(search) => ask({ search })}
        />
        <Select<number | null>
          aria-label="Saved item"
          className="qv-field-wide"
          disabled={choices.outdated || choices.loading}
          options={[
            { value: null, label: 'Select an item…' },
            ...items.map(({ id, name, revision }) => ({
              value: id,
              label: revision ? `${name} · version ${revision}` : name,
            })),
          ]}
          value={chosen}
          onChange={setChosen}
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
