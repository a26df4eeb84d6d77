import {
  Button,
  HintText,
  PlainList,
  ActionError,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeSoundtrackMix, useSoundtrackMix } from './mixes.ts'
import {
  isSoundtrackItemPending,
  getSoundtrackItemKindLabel,
  MAX_EFFECTS,
  type SoundtrackItem,
} from './soundtrack.ts'
import type { SoundtrackAction } from './useSoundtrackAction.ts'

interface SoundtrackListProps {
  render: VideoRender
  videoId: number
  items: readonly SoundtrackItem[]
  action: SoundtrackAction
  onAddEffect: (fileId: number) => void
  onRemoved: (id: SoundtrackItem['id']) => void
}

/**
 * Lists the audio that was generated for this video, and the versions of its movie with another
 * soundtrack. Includes those that are still being generated.
 */
export function SoundtrackList(props: SoundtrackListProps) {
  const { render, videoId, items, action, onAddEffect, onRemoved } = props
  const studio = useVideoStudio()
  if (items.length === 0) return null

  // This removes the item from the list. Its file stays in My Files.
  const hideSoundtrackItem = (item: SoundtrackItem) =>
    action.run({
      name: `remove ${item.id}`,
      errorSubject: getNameWithId(item),
      work: async () => {
        const answer = await studio.request(
          path`videos/${videoId}/soundtrack/${item.id}/hide`,
          {},
          {
            treats404AsSuccess: true,
            fallbackMessage: 'The audio item could not be removed from this list.',
          },
        )
        onRemoved(item.id)
        return (
          toTextOrEmpty(toObjectOrEmpty(answer)['message']) ||
          'Removed from this list. Saved files remain in My Files.'
        )
      },
    })
  const getRemoveError = ({ id }: SoundtrackItem) => action.getError(`remove ${id}`)
  const failedItem = items.find(getRemoveError)
  return (
    <Section title="Audio and soundtrack versions" count={items.length} initiallyOpen>
      <ActionError>
        {failedItem && `${getNameWithId(failedItem)}: ${getRemoveError(failedItem)}`}
      </ActionError>
      <PlainList className="qv-soundtrack-items">
        {items.map((item) => (
          <SoundtrackListItem
            key={item.id}
            item={item}
            render={render}
            isLocked={action.isLocked}
            canRemove={action.canRemoveItems && !isSoundtrackItemPending(item)}
            isBeingRemoved={action.isBusy(`remove ${item.id}`)}
            onRemove={() => hideSoundtrackItem(item)}
            onAddEffect={onAddEffect}
          />
        ))}
      </PlainList>
    </Section>
  )
}

const getNameWithId = (item: SoundtrackItem) => `${getSoundtrackItemKindLabel(item)} ${item.id}`

const STATUS = {
  queued: 'Queued',
  running: 'In progress',
  ready: 'Ready',
  failed: 'Failed',
} as const

interface SoundtrackListItemProps extends Pick<SoundtrackListProps, 'render' | 'onAddEffect'> {
  item: SoundtrackItem
  isLocked: boolean
  canRemove: boolean
  isBeingRemoved: boolean
  onRemove: () => void
}

function SoundtrackListItem(props: SoundtrackListItemProps) {
  const { item, render, isLocked, canRemove, isBeingRemoved, onRemove, onAddEffect } = props
  const studio = useVideoStudio()
  const isFull = useSoundtrackMix(render.id, ({ effects }) => effects.length >= MAX_EFFECTS)
  const { id, kind, status, model, message, file_id } = item
  const name = getSoundtrackItemKindLabel(item)
  return (
    <li>
      <strong>
        {name} · {STATUS[status]}
      </strong>
      <HintText>{[kind !== 'mix' && model, message].filter(Boolean).join(' · ')}</HintText>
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
            disabled={isLocked}
            onClick={() => changeSoundtrackMix(studio, render.id, { music_file_id: file_id })}
          >
            Use as music
          </Button>
        )}
        {file_id && kind === 'sfx' && (
          <Button size="small" disabled={isLocked || isFull} onClick={() => onAddEffect(file_id)}>
            Add to timeline
          </Button>
        )}
        <Button
          size="small"
          tone="quiet"
          aria-label={`Remove ${name} ${id} from list`}
          hidesRow
          busy={isBeingRemoved}
          disabled={!canRemove}
          onClick={onRemove}
        >
          Remove from list
        </Button>
      </Toolbar>
    </li>
  )
}
