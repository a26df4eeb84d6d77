import { Box, FileText, Film, LayoutTemplate, Megaphone, type LucideIcon } from 'lucide-react'
import {
  Button,
  Card,
  Cards,
  HelpTrigger,
  HintText,
  lazySection,
  List,
  Row,
} from '../../kit/ui/index.ts'
import { openSavedVersion } from '../designs/session/versions.ts'
import { newCreativeDocument } from '../document/pages.ts'
import type { TabKey } from '../panel/tabs.ts'
import { useOpenDesignState, useStudio } from '../panel/useStudio.ts'
import { HomeBrandKits } from './HomeBrandKits.tsx'
import { DesignFormatChooser } from './DesignFormatChooser.tsx'
import { RecentDesigns } from './RecentDesigns.tsx'
import './home.css'

/**
 * The section with templates is loaded separately, because its pictures would otherwise be
 * requested before the user's designs.
 */
const SuggestedTemplates = lazySection(() => import('./SuggestedTemplates.tsx'))

const PLAN_PROMPT =
  'I’m on Creatives Home. Help me choose a format and design direction for my next business project. Ask what I want to make before creating anything.'

/** The "Home" tab of the Creatives panel, for starting new work and continuing existing work. */
export default function Home() {
  const { prefillChat, sendToChat, showTab } = useStudio()
  const { title, dirty } = useOpenDesignState((state) => ({
    title: state.document?.title,
    dirty: state.dirty,
  }))
  const browseTemplates = (category: string) => showTab('Templates', { category })
  return (
    <div className="qv-studio-home" data-panel-section="Creatives Home">
      <header className="qv-studio-hero">
        <small>Your creative workspace</small>
        <h3>
          What are we making today?{' '}
          <HelpTrigger variant="assistant-help" title="Getting started in Creatives">
            <p>
              From a first idea to the materials your business needs. Start with a layout, bring
              your brand, and work it through with Quorvin.
            </p>
          </HelpTrigger>
        </h3>
        <Button size="small" onClick={() => showTab('Templates')}>
          Explore templates
        </Button>
      </header>
      <DesignFormatChooser disabled={dirty} onSubmit={sendToChat} onTemplates={browseTemplates} />
      {dirty && (
        <HintText>
          Save or discard your current design draft before starting another design.
        </HintText>
      )}
      {title !== undefined && (
        <List>
          <Row
            startContent="edit"
            title={`Continue ${title}`}
            note={dirty ? 'Your unsaved draft is still here.' : 'Return to the open design.'}
            endContent="Continue →"
            onOpen={() => showTab('Designs')}
          />
        </List>
      )}
      <CreationShortcutCards />
      <RecentDesigns />
      <HomeBrandKits />
      <SuggestedTemplates />
      <footer className="qv-studio-home-end">
        <OpenDesignAssetsButton />
        <Button tone="quiet" size="small" onClick={() => prefillChat(PLAN_PROMPT)}>
          Plan it with Quorvin
        </Button>
      </footer>
    </div>
  )
}

interface Shortcut {
  icon: LucideIcon
  title: string
  hint: string
  tab: TabKey
  /** The design format whose templates are displayed. Only for the "Templates" tab. */
  templateCategory?: string
}

const SHORTCUTS: readonly Shortcut[] = [
  {
    icon: Megaphone,
    title: 'Graphics & ads',
    hint: 'Social posts, offers & logos',
    tab: 'Templates',
    templateCategory: 'social',
  },
  {
    icon: FileText,
    title: 'Business materials',
    hint: 'Cards, letterhead & brochures',
    tab: 'Templates',
    templateCategory: 'letter',
  },
  {
    icon: LayoutTemplate,
    title: 'Web & interfaces',
    hint: 'Desktop & mobile layouts',
    tab: 'Templates',
    templateCategory: 'web',
  },
  { icon: Film, title: 'Video', hint: 'Briefs, scenes & short ads', tab: 'Video' },
  { icon: Box, title: '3D Printing', hint: 'Simple parts & print models', tab: '3D & Print' },
]

/**
 * A card for each kind of creative work, such as designs or videos. Leaves out those that this
 * device doesn't support.
 */
function CreationShortcutCards() {
  const { showTab, core } = useStudio()
  const shortcuts = SHORTCUTS.filter(({ tab }) => core.tabs.some(({ key }) => key === tab))
  return (
    <Cards size="small" className="qv-studio-starts" aria-label="Start something new">
      {shortcuts.map(({ icon: Icon, title, hint, tab, templateCategory }) => (
        <Card
          key={title}
          startContent={<Icon />}
          title={title}
          note={hint}
          onOpen={() =>
            templateCategory ? showTab('Templates', { category: templateCategory }) : showTab(tab)
          }
        />
      ))}
    </Cards>
  )
}

/**
 * Button that opens the "Assets" section of the open design. If no design is open, it starts a
 * blank one.
 */
function OpenDesignAssetsButton() {
  const { design, showTab, startEditableLayout, core } = useStudio()
  const openDesignAssets = async () => {
    const { document, viewedVersion } = design.getState()
    // Earlier versions are read-only, so return to the current one first.
    if (viewedVersion && !(await openSavedVersion(core, null))) return
    if (!document && !(await startEditableLayout(newCreativeDocument(), ''))) return
    showTab('Designs')
    design.showSection('Assets')
  }
  return (
    <Button tone="quiet" size="small" onClick={() => void openDesignAssets()}>
      Bring artwork from Files or upload
    </Button>
  )
}
