import { memo, useMemo } from 'react'
import {
  Card,
  Cards,
  EmptyState,
  FieldGrid,
  List,
  Row,
  SelectField,
  type ListView,
} from '../../../kit/ui/index.ts'
import { DESIGN_FORMATS, type DesignFormatKey } from '../../document/formats.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { CreativeCardArt } from '../../render/CreativeCardArt.tsx'
import { RowPicture } from '../../render/RowPicture.tsx'
import { starterDesignForKey, type StarterLayout } from '../starterLayouts.ts'
import { applyArtworkTheme } from '../themes.ts'
import { useTemplateActions } from '../useTemplateActions.ts'
import { ThemeSelect, type ThemeProps } from './ThemeSelect.tsx'
import { getCardAspectRatioStyle, RenderWhenVisible } from './RenderWhenVisible.tsx'

interface LayoutGalleryProps extends ThemeProps {
  layouts: readonly StarterLayout[]
  category: DesignFormatKey
  onCategoryChange: (category: DesignFormatKey) => void
  view: ListView
}

/** Lists the layouts for one design format, such as flyers. */
export function LayoutGallery(props: LayoutGalleryProps) {
  const { layouts, category, onCategoryChange, view, theme } = props
  const entries = layouts.map((layout) => (
    <LayoutEntry key={layout.key} layout={layout} theme={theme} isCard={view === 'grid'} />
  ))
  return (
    <>
      <FieldGrid columns={2}>
        <SelectField
          label="Category"
          value={category}
          onChange={onCategoryChange}
          options={DESIGN_FORMATS.map(({ key, name }) => ({ value: key, label: name }))}
        />
        <ThemeSelect {...props} />
      </FieldGrid>
      {layouts.length === 0 ? (
        <EmptyState
          icon="search"
          title="No matching layouts"
          text="Try another category or clear the search."
        />
      ) : view === 'grid' ? (
        <Cards size="medium" className="qv-starter-cards" aria-label="Starter layouts">
          {entries}
        </Cards>
      ) : (
        <List aria-label="Starter layouts">{entries}</List>
      )}
    </>
  )
}

interface LayoutEntryProps {
  layout: StarterLayout
  theme: string
  isCard: boolean
}

/** The variants of a theme for these styles of layouts. All other styles use variant 0. */
const THEME_VARIANTS: Partial<Record<StarterLayout['style'], 1 | 2>> = { editorial: 1, bold: 2 }

const buildThemedLayout = ({ key, style }: StarterLayout, theme: string) =>
  applyArtworkTheme(starterDesignForKey(key), theme, THEME_VARIANTS[style] ?? 0)

const LayoutEntry = memo(({ layout, theme, isCard }: LayoutEntryProps) => {
  const { busy } = useStudio()
  const { startDesign } = useTemplateActions()
  const { name, label, width, height } = layout
  const [formatName] = name.split(' · ')
  const layoutPreview = (
    <RenderWhenVisible>
      <LayoutPreview layout={layout} theme={theme} />
    </RenderWhenVisible>
  )
  const entryProps = {
    title: label,
    note: `${width} × ${height} · ${formatName}`,
    openLabel: `Use layout ${label}`,
    onOpen: busy ? undefined : () => void startDesign(buildThemedLayout(layout, theme)),
  }
  return isCard ? (
    <Card {...entryProps} picture={layoutPreview} style={getCardAspectRatioStyle(layout)} />
  ) : (
    <Row {...entryProps} startContent={<RowPicture>{layoutPreview}</RowPicture>} />
  )
})
LayoutEntry.displayName = 'LayoutEntry'

function LayoutPreview({ layout, theme }: Pick<LayoutEntryProps, 'layout' | 'theme'>) {
  const document = useMemo(() => buildThemedLayout(layout, theme), [layout, theme])
  return <CreativeCardArt page={document} />
}
