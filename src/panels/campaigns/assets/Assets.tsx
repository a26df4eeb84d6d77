import { useLoad } from '../../../kit/data/index.ts'
import { SegmentedField } from '../../../kit/ui/index.ts'
import { useRefreshed, type Desk } from '../desk.ts'
import { loadAssets } from './assets.ts'
import { CopyComposer } from './CopyComposer.tsx'
import { ImageComposer } from './ImageComposer.tsx'
import { SavedAssets } from './SavedAssets.tsx'

/** What the panel remembers of the composers, whichever campaign is open. */
export interface Making {
  composer: 'copy' | 'image'
  copyType: string
  copyCount: number
}

export const FIRST_MAKING: Making = { composer: 'copy', copyType: 'headline', copyCount: 5 }

interface AssetsProps {
  desk: Desk
  making: Making
  onMaking: (part: Partial<Making>) => void
}

/** The texts and pictures of a campaign, and what makes them. */
export function Assets({ desk, making, onMaking }: AssetsProps) {
  const { id } = desk.campaign
  const assets = useLoad(['campaign assets', id], (signal) => loadAssets(id, signal), {
    news: ['campaigns'],
  })
  useRefreshed(desk, assets)
  return (
    <>
      <SegmentedField
        label="Choose what to create"
        hideLabel
        field="assetComposer"
        value={making.composer}
        onChange={(composer) => onMaking({ composer })}
        options={[
          { value: 'copy', label: 'Write copy' },
          { value: 'image', label: 'Create an image' },
        ]}
      />
      <div hidden={making.composer !== 'copy'}>
        <CopyComposer desk={desk} making={making} onMaking={onMaking} assets={assets} />
      </div>
      <div hidden={making.composer !== 'image'}>
        <ImageComposer
          desk={desk}
          limits={assets.data?.image_references ?? null}
          reload={assets.reload}
        />
      </div>
      <SavedAssets campaign={id} assets={assets} tell={desk.tell} />
    </>
  )
}
