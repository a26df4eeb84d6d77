import { Button, PanelTabs, Toolbar } from '../../kit/ui/index.ts'
import { useDesign, useStudio } from '../panel/useStudio.ts'
import { DESIGN_SECTIONS } from './defineSection.ts'
import { SECTIONS } from './registered.ts'
import { useDesignFonts } from './useDesignFonts.ts'
import './open-design.css'

/** The open design with its sections. */
export function OpenDesign() {
  const { busy, design, leaveDesign } = useStudio()
  const { title, section } = useDesign(({ document, section: name }) => ({
    title: document?.title,
    section: name,
  }))
  useDesignFonts()
  const shown = SECTIONS.find(({ name }) => name === section) ?? SECTIONS[0]
  return (
    <>
      <Toolbar>
        <Button tone="quiet" size="small" icon="back" disabled={busy} onClick={leaveDesign}>
          Designs
        </Button>
        <h3 className="qv-open-design-title">{title}</h3>
      </Toolbar>
      {SECTIONS.length > 1 && shown && (
        <PanelTabs
          label="Creative sections"
          value={shown.name}
          onChange={design.showSection}
          options={SECTIONS.map(({ name }) => ({ value: name, label: DESIGN_SECTIONS[name] }))}
        />
      )}
      {shown && <shown.Content key={shown.name} />}
    </>
  )
}
