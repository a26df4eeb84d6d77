/*
 * Shows the starter layouts of three formats as cards and starts an editable design from the
 * chosen one. The designs in the pictures are built once, when the module loads, and are reused by
 * each render. A click builds a separate design for the studio.
 */
import { Button, Card, Cards, Section } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import { CreativeCardArt } from '../render/CreativeCardArt.tsx'
import { STARTER_LAYOUTS, starterDesignForKey } from '../templates/starterLayouts.ts'
import '../render/design-cards.css'

/**
 * Compared with the layout keys. It only decides which layouts appear; their order on the page is
 * that of STARTER_LAYOUTS.
 */
const SHOWN_FORMATS: readonly string[] = ['social', 'card', 'brochure']

/**
 * These designs are only for the pictures and sizes on the cards, so they must not be handed to
 * the studio.
 */
const LAYOUTS = STARTER_LAYOUTS.filter(({ key }) => SHOWN_FORMATS.includes(key)).map((layout) => ({
  ...layout,
  design: starterDesignForKey(layout.key),
}))

/** Suggests three design templates to users who don't know how to start. */
export default function SuggestedTemplates() {
  const { busy, showTab, startEditableLayout } = useStudio()
  return (
    <Section
      collapsible="never"
      title="A useful place to start"
      endContent={
        <Button tone="quiet" size="small" onClick={() => showTab('Templates')}>
          All templates →
        </Button>
      }
    >
      <Cards size="small" className="qv-design-cards" aria-label="Ready layouts">
        {LAYOUTS.map(({ key, name, design }) => (
          <Card
            key={key}
            picture={<CreativeCardArt page={design} />}
            title={name}
            note={`${design.width} × ${design.height} · editable layout`}
            // Create the design again, so that its objects get their own IDs.
            onOpen={busy ? undefined : () => void startEditableLayout(starterDesignForKey(key))}
          />
        ))}
      </Cards>
    </Section>
  )
}
