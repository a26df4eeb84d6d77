import { useLoad } from '../../../kit/data/index.ts'
import { SegmentedControlField } from '../../../kit/ui/index.ts'
import { useReloadOnPanelRefresh, type SectionContext } from '../sectionContext.ts'
import { loadCampaignAssets } from './assets.ts'
import { GenerateCampaignTextForm } from './GenerateCampaignTextForm.tsx'
import { CampaignImageGenerator } from './CampaignImageGenerator.tsx'
import { SavedAssets } from './SavedAssets.tsx'

/**
 * Selected form (for texts or for images) and the options of the text form. They stay the same when
 * the user opens another campaign.
 */
export interface ComposerSettings {
  composer: 'copy' | 'image'
  copyType: string
  copyCount: number
}

export const DEFAULT_COMPOSER_SETTINGS: ComposerSettings = {
  composer: 'copy',
  copyType: 'headline',
  copyCount: 5,
}

interface AssetsProps {
  sectionContext: SectionContext
  settings: ComposerSettings
  onChange: (part: Partial<ComposerSettings>) => void
}

/** The texts and images of an advertising campaign, with the forms that create them. */
export function CampaignAssets({ sectionContext, settings, onChange }: AssetsProps) {
  const { id } = sectionContext.campaign
  const assets = useLoad(['campaign assets', id], (signal) => loadCampaignAssets(id, signal), {
    reloadOn: ['campaigns'],
  })
  useReloadOnPanelRefresh(sectionContext, assets)
  return (
    <>
      <SegmentedControlField
        label="Choose what to create"
        hideLabel
        assistantFieldName="assetComposer"
        value={settings.composer}
        onChange={(composer) => onChange({ composer })}
        options={[
          { value: 'copy', label: 'Write copy' },
          { value: 'image', label: 'Create an image' },
        ]}
      />
      <div hidden={settings.composer !== 'copy'}>
        <GenerateCampaignTextForm
          sectionContext={sectionContext}
          settings={settings}
          onChange={onChange}
          assets={assets}
        />
      </div>
      <div hidden={settings.composer !== 'image'}>
        <CampaignImageGenerator
          sectionContext={sectionContext}
          limits={assets.data?.image_references ?? null}
          reloadAssets={assets.reload}
        />
      </div>
      <SavedAssets campaignId={id} assets={assets} toast={sectionContext.toast} />
    </>
  )
}
