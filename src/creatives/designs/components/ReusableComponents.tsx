/*
 * Renders a section with two independent forms: one saves the selected objects under a name, the
 * other inserts a saved component. Both pass `core` to the functions in `components.ts`, which do
 * the actual work, and both disable their button while the studio is busy. The typed name is kept
 * in the studio and not only in the form, so the section can read it on its first render to decide
 * whether it starts open.
 */
import { useState } from 'react'
import {
  Button,
  ErrorNotices,
  HintText,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import { useWorkspaceItems } from '../../items/useCreativeWorkspace.ts'
import { useTextKeptInStudio } from '../../panel/useTextKeptInStudio.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { insertComponent, saveSelectedObjectsAsComponent } from './components.ts'

/**
 * Lets the user save objects as reusable components, and insert copies of them into other designs.
 */
export function ReusableComponents() {
  const { core } = useStudio()
  // Open the section if the user has already entered a name, which is kept when they leave and
  // return.
  const [hasName] = useState(() => core.keptTexts.read('component name') !== '')
  return (
    <Section
      title="Reusable components"
      hint="Save or insert a copy"
      mountOnOpen
      initiallyOpen={hasName}
    >
      <HintText>
        Keep a group of objects for another design. Inserted copies are editable and independent of
        the original.
      </HintText>
      <SaveReusableComponentForm />
      <InsertDesignComponentForm />
    </Section>
  )
}

function SaveReusableComponentForm() {
  const { busy, core } = useStudio()
  const count = useOpenDesignState((state) => state.selected.length)
  // The key must be the same as the one that `ReusableComponents` reads, or the section would no
  // longer open for a kept name.
  const [name, setName, clearSavedName] = useTextKeptInStudio('component name')
  const saveComponentAndClearName = async () => {
    // The name stays in the field if the result is false, for example because nothing was selected
    // any more, so the user doesn't have to type it again.
    if (await saveSelectedObjectsAsComponent(core, name)) clearSavedName()
  }
  return (
    <div className="qv-control-group">
      <h4>Save a component</h4>
      <HintText>
        {count === 0
          ? 'Select one or more objects on the canvas or in Layers first.'
          : `${count} ${count === 1 ? 'object' : 'objects'} selected. Give this component a name.`}
      </HintText>
      <TextField
        label="Component name"
        placeholder="e.g. Contact card"
        maxLength={LIMITS.title}
        value={name}
        onChange={setName}
      />
      <Button
        size="small"
        disabled={busy || count === 0 || !name.trim()}
        onClick={() => void saveComponentAndClearName()}
      >
        Save component
      </Button>
    </div>
  )
}

function InsertDesignComponentForm() {
  const { busy, core } = useStudio()
  const items = useWorkspaceItems()
  // 0 means that nothing is chosen. It is the value of the placeholder option, and it disables the
  // insert button.
  const [selectedId, setSelectedId] = useState(0)
  // Undefined until the items are there, which disables the field and hides the hint. An empty
  // array means that there are items but no components, or no items at all, and shows the hint to
  // save a first one.
  const components = items.data?.filter(({ kind }) => kind === 'component')
  // Falls back to the placeholder if the chosen component is no longer in the list. With 7 chosen
  // and only 3 and 5 listed, `id` is 0 and nothing can be inserted.
  const id = components?.some((component) => component.id === selectedId) ? selectedId : 0
  return (
    <div className="qv-control-group">
      <h4>Insert a component</h4>
      <ErrorNotices loadState={items} />
      {components && (
        <HintText>
          {components.length > 0
            ? 'Choose a saved component to add an editable copy to this page.'
            : 'No saved components yet. Save your first component to reuse it here.'}
        </HintText>
      )}
      <SelectField
        label="Saved component"
        value={id}
        disabled={busy || !components}
        onChange={setSelectedId}
        options={[
          { value: 0, label: 'Choose a component…' },
          ...(components ?? []).map((component) => ({
            value: component.id,
            label: `${component.name} · revision ${component.revision}`,
          })),
        ]}
      />
      <Button size="small" disabled={busy || !id} onClick={() => void insertComponent(core, id)}>
        Insert copy
      </Button>
    </div>
  )
}
