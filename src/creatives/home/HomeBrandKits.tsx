/*
 * Builds a home section with cards for up to four brand kits. The workspace item list names the
 * kits, a second load fetches the full item behind each of them, and the resulting previews feed
 * both the cards and the font loading. The second load is enabled only once the list has yielded a
 * brand kit. The buttons and cards all lead to the same Brand kits tab, so a click doesn't select
 * a particular kit.
 */
import { useEffect } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  EmptyState,
  HintText,
  PlainList,
  Section,
  Skeleton,
} from '../../kit/ui/index.ts'
import type { BrandKit } from '../document/brand.ts'
import { readBrandKit } from '../document/readBrandKit.ts'
import { loadWorkspaceItem } from '../items/loadWorkspaceItem.ts'
import type { CreativeWorkspaceItem } from '../items/records.ts'
import { useWorkspaceItems } from '../items/useCreativeWorkspace.ts'
import { useFontCatalog } from '../kit/useFontCatalog.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadCreativeFont } from '../render/fonts.ts'
import { getCssFontFamily } from '../render/lines.ts'
import { BrandKitLogo } from './BrandKitLogo.tsx'

const MAX_KITS = 4

/** A constant, so that `useLoadBrandFonts` doesn't run on each render. */
const NO_PREVIEWS: readonly BrandPreview[] = []

/** Shows the first few brand kits in their own colors and fonts. */
export function HomeBrandKits() {
  const { showTab } = useStudio()
  const { previews, isLoading, hasError } = useBrandPreviews()
  useLoadBrandFonts(previews)
  const openBrandKits = () => showTab('Brand kits')
  return (
    <Section
      collapsible="never"
      title="Your brands"
      endContent={
        <Button tone="quiet" size="small" onClick={openBrandKits}>
          Manage brands →
        </Button>
      }
    >
      {isLoading ? (
        <Skeleton shape="cards" />
      ) : previews.length > 0 ? (
        <Cards size="small">
          {previews.map((preview) => (
            <BrandPreviewCard key={preview.id} {...preview} onOpen={openBrandKits} />
          ))}
        </Cards>
      ) : (
        <EmptyState
          title="Make it feel like you"
          text="Add a logo, palette and fonts. Optional to start; reusable on your next project."
          action={<Button onClick={openBrandKits}>Set up a brand →</Button>}
        />
      )}
      {hasError && (
        <HintText role="status">
          Brand previews could not load. Open Brand kits to try again.
        </HintText>
      )}
    </Section>
  )
}

function useBrandPreviews() {
  const { data: items, error: listError } = useWorkspaceItems()
  // The filter runs before the slice, so that other kinds of items don't use up the four places.
  // Until the list has loaded, this is an empty array, which also keeps the load below disabled.
  const kits = items?.filter(({ kind }) => kind === 'brand').slice(0, MAX_KITS) ?? []
  const hasKits = kits.length > 0
  // Part of the load key, so that a changed kit is fetched again: when kit 7 goes from revision 2
  // to 3, "7:2" becomes "7:3".
  const versions = kits.map(({ id, revision }) => `${id}:${revision}`)
  // Promise.all keeps the order of the kits, but a single kit that fails rejects the whole load.
  const { data: loadedPreviews, error: previewError } = useLoad(
    ['brand previews', versions],
    (signal) => Promise.all(kits.map((kit) => loadBrandPreview(kit, signal))),
    { enabled: hasKits, keepPreviousData: true },
  )
  // An error from either load also ends the loading state below, so the skeleton doesn't stay on
  // screen next to the error hint.
  const hasError = Boolean(listError || previewError)
  return {
    // Keep the old previews while new ones load, but not after the last brand kit was deleted.
    previews: hasKits && loadedPreviews ? loadedPreviews : NO_PREVIEWS,
    isLoading: !hasError && (!items || (hasKits && !loadedPreviews)),
    hasError,
  }
}

interface BrandPreview {
  id: number
  kit: BrandKit
  logo: CreativeWorkspaceItem['brand_thumbnail']
}

async function loadBrandPreview(
  { id, brand_thumbnail }: CreativeWorkspaceItem,
  signal: AbortSignal,
): Promise<BrandPreview> {
  const item = await loadWorkspaceItem(id, signal)
  // A missing item, or one without data, is read as an empty object, so readBrandKit never gets
  // null or undefined.
  const kit = readBrandKit(item?.data ?? {})
  const logoFile = kit.logo_file_id ? { file_id: kit.logo_file_id } : undefined
  // The thumbnail of the item just loaded wins over the one from the list. The logo file named in
  // the kit itself comes last, and without any of the three the logo is undefined.
  return { id, kit, logo: item?.brand_thumbnail ?? brand_thumbnail ?? logoFile }
}

function useLoadBrandFonts(previews: readonly BrandPreview[]): void {
  const catalog = useFontCatalog()
  useEffect(() => {
    // Kits often share fonts, so the Set requests each family once per run. Two kits with Inter /
    // Inter and Inter / Lora give four entries here but two requests.
    const families = previews.flatMap(({ kit }) => [kit.heading_font, kit.body_font])
    // Until the fonts have loaded, or if that fails, the browser displays fallbacks.
    for (const family of new Set(families)) loadCreativeFont(family, catalog).catch(() => {})
  }, [previews, catalog])
}

function BrandPreviewCard({ kit, logo, onOpen }: BrandPreview & { onOpen: () => void }) {
  const { name, colors, heading_font, body_font } = kit
  // The first color is for text and the third for the background; the second is skipped. A kit
  // with fewer than three colors gets a white background, and one without colors sets no text
  // color, so the sample inherits it.
  const [textColor, , backgroundColor = '#ffffff'] = colors
  return (
    <Card
      picture={
        <span
          className="qv-brand-sample"
          style={{
            background: backgroundColor,
            color: textColor,
            fontFamily: getCssFontFamily({ font: heading_font }),
          }}
        >
          <BrandKitLogo logo={logo} name={name} />
        </span>
      }
      title={name}
      note={`${heading_font} / ${body_font}`}
      onOpen={onOpen}
    >
      <PlainList className="qv-brand-colors" aria-label="Colors">
        {colors.map((color, index) => (
          <li key={`${index} ${color}`} title={color} style={{ background: color }} />
        ))}
      </PlainList>
    </Card>
  )
}
