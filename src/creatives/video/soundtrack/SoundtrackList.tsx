import type { Action } from '../../../kit/data/index.ts'
import {
  Button,
  Hint,
  PlainList,
  Refusal,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { fieldsOf, textOf } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import type { VideoRender } from '../renders.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeMix, useMix } from './mixes.ts'
import type { During } from './SoundtrackPanel.tsx'
import { isWorking, kindName, MAX_EFFECTS, type SoundtrackItem } from './soundtrack.ts'

interface SoundtrackListProps {
  render: VideoRender
  video: number
  items: readonly SoundtrackItem[]
  action: Action
  isBusy: boolean
  onAddEffect: (file: number) => void
  during: During
  onHidden: (item: SoundtrackItem['id']) => void
}

/** Lists the audio and the soundtrack versions of this video, including those in progress. */
export function SoundtrackList({
  items,
  video,
  action,
  during,
  onHidden,
  ...rest
}: SoundtrackListProps) {
  const studio = useVideoStudio()
  const hide = (item: SoundtrackItem) => {
    const work = async () => {
      const answer = await studio.request(
        path`videos/${video}/soundtrack/${item.id}/hide`,
        {},
        {
          goneIsDone: true,
          fallback: 'The audio item could not be removed from this list.',
        },
      )
      onHidden(item.id)
      return (
        textOf(fieldsOf(answer)['message']) ||
        'Removed from this list. Saved files remain in My Files.'
      )
    }
    during(hidingOf(item), '', work, nameOf(item))
  }
  // Several items can be removed at the same time.
  const canHide = action.running.every((name) => name === 'suggest' || name.startsWith(HIDE))
  if (items.length === 0) return null
  const refused = items.find((item) => action.errorOf(hidingOf(item)))
  return (
    <Section title="Audio and soundtrack versions" count={items.length} initiallyOpen>
      <Refusal>{refused && `${nameOf(refused)}: ${action.errorOf(hidingOf(refused))}`}</Refusal>
      <PlainList className="qv-soundtrack-items">
        {items.map((item) => (
          <Item
            key={item.id}
            item={item}
            {...rest}
            canHide={canHide}
            isHidden={action.isBusy(hidingOf(item))}
            onHide={() => hide(item)}
          />
        ))}
      </PlainList>
    </Section>
  )
}

const HIDE = 'hide '
const nameOf = (item: SoundtrackItem) => `${kindName(item)} ${item.id}`
const hidingOf = ({ id }: SoundtrackItem) => `${HIDE}${id}`

const STATUS = {
  queued: 'Queued',
  running: 'In progress',
  ready: 'Ready',
  failed: 'Failed',
} as const

interface ItemProps extends Omit<
  SoundtrackListProps,
  'items' | 'video' | 'action' | 'during' | 'onHidden'
> {
  item: SoundtrackItem
  canHide: boolean
  /** Whether the item is being removed from the list. */
  isHidden: boolean
  onHide: () => void
}

function Item(props: ItemProps) {
  const { item, render, isBusy, canHide, isHidden, onAddEffect, onHide } = props
  const studio = useVideoStudio()
  const isFull = useMix(render.id, ({ effects }) => effects.length >= MAX_EFFECTS)
  const { id, kind, status, model, message, file_id } = item
  const name = kindName(item)
  return (
    <li>
      <strong>
        {name} · {STATUS[status]}
      </strong>
      <Hint>{[kind !== 'mix' && model, message].filter(Boolean).join(' · ')}</Hint>
      {file_id && (
        <StudioMediaPlayer
          fileId={file_id}
          kind={kind === 'mix' ? 'video' : 'audio'}
          label={`${name} result`}
        />
      )}
      <Toolbar>
        {file_id && (
          <ServiceDownload size="small" href={path`/api/files/${file_id}/download`}>
            Download
          </ServiceDownload>
        )}
        {file_id && kind === 'music' && (
          <Button
            size="small"
            disabled={isBusy}
            onClick={() => changeMix(studio, render.id, { music_file_id: file_id })}
          >
            Use as music
          </Button>
        )}
        {file_id && kind === 'sfx' && (
          <Button size="small" disabled={isBusy || isFull} onClick={() => onAddEffect(file_id)}>
            Add to timeline
          </Button>
        )}
        <Button
          size="small"
          tone="quiet"
          aria-label={`Remove ${name} ${id} from list`}
          leaves
          busy={isHidden}
          disabled={!canHide || isWorking(item)}
          onClick={onHide}
        >
          Remove from list
        </Button>
      </Toolbar>
    </li>
  )
}
