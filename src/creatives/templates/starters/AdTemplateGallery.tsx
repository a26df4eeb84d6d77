import { memo, useMemo } from 'react'
import {
  Button,
  Card,
  Cards,
  EmptyState,
  FieldGrid,
  HintText,
  List,
  Row,
  Section,
  SelectField,
  type ListView,
} from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { AnimationPreviewPlayer } from '../../render/AnimationPreviewPlayer.tsx'
import { RowPicture } from '../../render/RowPicture.tsx'
import { AD_GROUPS, type AdTemplate } from '../ads/adTemplates.ts'
import { buildAdTemplateDesign, getAdColors } from '../ads/buildAd.ts'
import { AD_PLACEMENTS, type AdPlacement } from '../ads/placements.ts'
import { getSceneCount, type AdPhoto } from '../ads/scenes.ts'
import { applyAdArtworkTheme } from '../themes.ts'
import { useTemplateActions } from '../useTemplateActions.ts'
import { AdPhotoPicker } from './AdPhotoPicker.tsx'
import { ThemeSelect, type ThemeProps } from './ThemeSelect.tsx'
import { getCardAspectRatioStyle, RenderWhenVisible } from './RenderWhenVisible.tsx'

interface AdGalleryProps extends ThemeProps {
  ads: readonly AdTemplate[]
  placement: string
  onPlacementChange: (placement: string) => void
  photos: readonly AdPhoto[]
  onPhotosChange: (change: (photos: readonly AdPhoto[]) => readonly AdPhoto[]) => void
  view: ListView
}

/**
 * Lists the templates for animated ads. Their previews show the user's photos if any have been
 * added.
 */
export function AdTemplateGallery(props: AdGalleryProps) {
  const { ads, placement, onPlacementChange, photos, onPhotosChange, view, theme } = props
  const selectedPlacement = AD_PLACEMENTS.find(({ key }) => key === placement) ?? AD_PLACEMENTS[0]
  const isCard = view === 'grid'
  return (
    <>
      <header className="qv-ad-intro">
        <small>PHOTOS → SCENES → FINISHED AD</small>
        <h3>Your photos. A story that moves.</h3>
        <p>
          Choose a layout and artwork theme, or add up to six of your own photos. Themes change
          sample artwork and opening copy; your photos stay in place.
        </p>
      </header>
      <FieldGrid columns={2}>
        <SelectField
          label="Ad format"
          value={selectedPlacement.key}
          onChange={onPlacementChange}
          help={selectedPlacement.note}
          options={AD_PLACEMENTS.map(({ key, label }) => ({ value: key, label }))}
        />
        <ThemeSelect {...props} />
      </FieldGrid>
      <AdPhotoPicker photos={photos} onChange={onPhotosChange} />
      {ads.length === 0 && (
        <EmptyState
          icon="search"
          title="No matching animated templates"
          text="Try another name or clear the search."
        />
      )}
      {AD_GROUPS.map((group) => {
        const groupAds = ads.filter((ad) => ad.group === group)
        if (groupAds.length === 0) return null
        const entries = groupAds.map((ad) => (
          <AdEntry
            key={ad.key}
            ad={ad}
            photos={photos}
            theme={theme}
            isCard={isCard}
            placement={selectedPlacement}
          />
        ))
        return (
          <Section key={group} title={group} collapsible="never">
            {isCard ? (
              <Cards size="medium" className="qv-starter-cards" aria-label={group}>
                {entries}
              </Cards>
            ) : (
              <List aria-label={group}>{entries}</List>
            )}
          </Section>
        )
      })}
      <HintText>
        MP4 and GIF exports animate the saved artwork. Soundtracks and direct ad publishing are not
        included. Save revisions before chat edits; Versions restores earlier work.
      </HintText>
    </>
  )
}

/**
 * Maximum ratio of width to height of an ad's preview. It keeps the card high enough for the button
 * below the preview.
 */
const MAX_PREVIEW_ASPECT_RATIO = 1.3

interface AdEntryProps {
  ad: AdTemplate
  placement: AdPlacement
  photos: readonly AdPhoto[]
  theme: string
  isCard: boolean
}

const buildThemedAd = ({ ad, placement, photos, theme }: Omit<AdEntryProps, 'isCard'>) =>
  applyAdArtworkTheme(buildAdTemplateDesign(ad.key, placement.key, photos), theme)

const AdEntry = memo(({ ad, placement, photos, theme, isCard }: AdEntryProps) => {
  const { busy } = useStudio()
  const { startDesign } = useTemplateActions()
  const entryProps = {
    title: ad.name,
    note: `${getSceneCount(ad, photos)} scenes · editable copy, photos & motion`,
    actions: (
      <Button
        size="small"
        aria-label={`Assemble draft: ${ad.name}`}
        disabled={busy}
        onClick={() =>
          void startDesign(buildThemedAd({ ad, placement, photos, theme }), getAdColors(ad))
        }
      >
        Assemble draft →
      </Button>
    ),
  }
  const adPreview = (
    <RenderWhenVisible>
      <AdPreview ad={ad} placement={placement} photos={photos} theme={theme} isCard={isCard} />
    </RenderWhenVisible>
  )
  return isCard ? (
    <Card
      {...entryProps}
      picture={adPreview}
      style={getCardAspectRatioStyle(placement, MAX_PREVIEW_ASPECT_RATIO)}
    />
  ) : (
    <Row {...entryProps} startContent={<RowPicture>{adPreview}</RowPicture>} />
  )
})
AdEntry.displayName = 'AdEntry'

function AdPreview({ ad, placement, photos, theme, isCard }: AdEntryProps) {
  const document = useMemo(
    () => buildThemedAd({ ad, placement, photos, theme }),
    [ad, placement, photos, theme],
  )
  return <AnimationPreviewPlayer document={document} controls={isCard} />
}
