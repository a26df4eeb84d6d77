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
import { SUGGEST, type SoundtrackAction } from './useSoundtrackAction.ts'

interface SoundtrackListProps {
  render: VideoRender
  videoId: number
  items: readonly SoundtrackItem[]
  action: SoundtrackAction
  onAddEffect: (file: number) => void
  onHidden: (item: SoundtrackItem['id']) => void
}

/**
 * Lists the audio that was generated for this video, and the versions of its movie with another
 * soundtrack. Includes those that are still being generated.
 */
export function SoundtrackList({ items, videoId, action, onHidden, ...rest }: SoundtrackListProps) {
  const studio = useVideoStudio()
  const hideSoundtrackItem = (item: SoundtrackItem) => {
    const hideAudioItemAndGetMessage = async () => {
      const answer = await studio.request(
        path`videos/${videoId}/soundtrack/${item.id}/hide`,
        {},
        {
          treats404AsSuccess: true,
          fallback: 'The audio item could not be removed from this list.',
        },
      )
      onHidden(item.id)
      return (
        toTextOrEmpty(toObjectOrEmpty(answer)['message']) ||
        'Removed from this list. Saved files remain in My Files.'
      )
    }
    action.run(getHideActionName(item), '', hideAudioItemAndGetMessage, getSoundtrackItemName(item))
  }
  // Items can be removed while others are being removed or an audio suggestion is loading, but not
  // during other actions.
  const canHide = action.running.every((name) => name === SUGGEST || name.startsWith(HIDE_PREFIX))
  if (items.length === 0) return null
  const failedItem = items.find((item) => action.getError(getHideActionName(item)))
  return (
    <Section title="Audio and soundtrack versions" count={items.length} initiallyOpen>
      <ActionError>
        {failedItem &&
          `${getSoundtrackItemName(failedItem)}: ${action.getError(getHideActionName(failedItem))}`}
      </ActionError>
      <PlainList className="qv-soundtrack-items">
        {items.map((item) => (
          <SoundtrackListItem
            key={item.id}
            item={item}
            {...rest}
            isLocked={action.isLocked}
            canHide={canHide}
            isHidden={action.isBusy(getHideActionName(item))}
            onHide={() => hideSoundtrackItem(item)}
          />
        ))}
      </PlainList>
    </Section>
  )
}

const HIDE_PREFIX = 'hide '
const getSoundtrackItemName = (item: SoundtrackItem) =>
  `${getSoundtrackItemKindLabel(item)} ${item.id}`
const getHideActionName = ({ id }: SoundtrackItem) => `${HIDE_PREFIX}${id}`

const STATUS = {
  queued: 'Queued',
  running: 'In progress',
  ready: 'Ready',
  failed: 'Failed',
} as const

interface SoundtrackListItemProps extends Omit<
  SoundtrackListProps,
  'items' | 'videoId' | 'action' | 'onHidden'
> {
  item: SoundtrackItem
  isLocked: boolean
  canHide: boolean
  /** Whether the item is being removed from the list. */
  isHidden: boolean
  onHide: () => void
}

function SoundtrackListItem(props: SoundtrackListItemProps) {
  const { item, render, isLocked, canHide, isHidden, onAddEffect, onHide } = props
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
          removesRow
          busy={isHidden}
          disabled={!canHide || isSoundtrackItemPending(item)}
          onClick={onHide}
        >
          Remove from list
        </Button>
      </Toolbar>
    </li>
  )
}
