import { useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  FieldGrid,
  SearchField,
  SelectField,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import {
  SHAREABLE_ITEMS_PER_PAGE,
  loadShareableItems,
  RESOURCE_KINDS,
  type ShareableItemQuery,
  type ResourceKind,
} from './resources.ts'

export interface PickerState {
  query: ShareableItemQuery
  selectedId: number | null
}

export const INITIAL_PICKER_STATE: PickerState = {
  query: { kind: 'file', search: '', offset: 0 },
  selectedId: null,
}

interface ResourcePickerProps {
  projectId: number
  /**
   * Search text and selected item of the picker. They are kept when the picker is closed and
   * reopened.
   */
  pickerState: PickerState
  onPickerStateChange: (newState: PickerState) => void
  busy: boolean
  /** Shares the item with the project. Returns whether this succeeded. */
  onShare: (kind: ResourceKind, id: number, name: string | undefined) => Promise<boolean>
}

/** Lets the user select one of their items and share it with a project. */
export function ShareResourcePicker(props: ResourcePickerProps) {
  const { projectId, pickerState, onPickerStateChange, busy, onShare } = props
  const { query, selectedId } = pickerState
  const choices = useLoad(
    ['resource choices', projectId, query],
    (signal) => loadShareableItems(projectId, query, signal),
    { keepPreviousData: true },
  )
  const { items = [], more = false } = choices.data ?? {}
  useAnnounceResultCount(
    choices.isPreviousData ? undefined : choices.data?.items.length,
    query.search,
    more,
  )
  const changeQueryAndDeselect = (changes: Partial<ShareableItemQuery>) =>
    onPickerStateChange({ query: { ...query, offset: 0, ...changes }, selectedId: null })
  const shareSelectedItem = async () => {
    const name = items.find(({ id }) => id === selectedId)?.name
    if (selectedId !== null && (await onShare(query.kind, selectedId, name)))
      onPickerStateChange({ query, selectedId: null })
  }
  return (
    <div className="qv-resource-picker qv-shape-container">
      <FieldGrid columns={2}>
        <SelectField<ResourceKind>
          label="Choose from"
          options={RESOURCE_KINDS}
          disabled={busy}
          value={query.kind}
          onChange={(kind) => changeQueryAndDeselect({ kind })}
        />
        <SearchField
          label="Search by name"
          placeholder="Search your saved items…"
          debounceMs={150}
          disabled={busy}
          value={query.search}
          onChange={(search) => changeQueryAndDeselect({ search })}
        />
        <SelectField<number | null>
          label="Saved item"
          className="qv-field-wide"
          help={choices.data && items.length === 0 && getNoItemsText(query)}
          disabled={busy || choices.isPreviousData || choices.loading}
          options={[
            { value: null, label: 'Select an item…' },
            ...items.map(({ id, name, revision }) => ({
              value: id,
              label: revision ? `${name} · version ${revision}` : name,
            })),
          ]}
          value={selectedId}
          onChange={(id) => onPickerStateChange({ query, selectedId: id })}
        />
      </FieldGrid>
      <ErrorNotices loadState={choices} />
      <div className="qv-resource-tools">
        {query.offset > 0 && (
          <Button
            size="small"
            onClick={() =>
              changeQueryAndDeselect({
                offset: Math.max(0, query.offset - SHAREABLE_ITEMS_PER_PAGE),
              })
            }
          >
            Previous
          </Button>
        )}
        {more && (
          <Button
            size="small"
            onClick={() =>
              changeQueryAndDeselect({ offset: query.offset + SHAREABLE_ITEMS_PER_PAGE })
            }
          >
            More
          </Button>
        )}
        <Button
          tone="primary"
          size="small"
          busy={busy}
          disabled={selectedId === null}
          onClick={() => void shareSelectedItem()}
        >
          {busy ? 'Sharing…' : 'Share with project'}
        </Button>
      </div>
    </div>
  )
}

const getNoItemsText = ({ search }: ShareableItemQuery) =>
  search ? 'Nothing matches.' : 'There’s nothing to share yet.'
