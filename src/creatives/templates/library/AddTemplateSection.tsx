import { useState } from 'react'
import { FileUploadButton } from '../../../files/index.ts'
import {
  Button,
  HintText,
  Section,
  SelectField,
  SelectFilesButton,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { saveAsReusableTemplate } from '../../designs/download/exports.ts'
import { DESIGN_FORMATS, type DesignFormatKey } from '../../document/formats.ts'
import { useWorkspaceItems } from '../../items/useCreativeWorkspace.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useTemplateActions } from '../useTemplateActions.ts'
import { importTemplateFromFile, saveArtworkTemplate } from './saveTemplate.ts'
import { TemplateArtworkPicker } from './TemplateArtworkPicker.tsx'
import { useIsOpenDesignSaved } from './useIsOpenDesignSaved.ts'

/**
 * Lets the user save a design, a file or artwork as a template. It is expanded at first if the user
 * has no templates yet.
 */
export function AddTemplateSection({ defaultFormatKey }: { defaultFormatKey: DesignFormatKey }) {
  const hasNoTemplates = useWorkspaceItems().data?.every(({ kind }) => kind !== 'template') ?? false
  const { busy, scope, toast, showTab, setTabStatus, core } = useStudio()
  const { runExclusive } = useTemplateActions()
  const isOpenDesignSaved = useIsOpenDesignSaved()
  const [formatKey, setFormatKey] = useState(defaultFormatKey)
  const [isChoosingArtwork, setChoosingArtwork] = useState(false)
  const format = DESIGN_FORMATS.find(({ key }) => key === formatKey) ?? DESIGN_FORMATS[0]
  const showTemplateSavedToast = () =>
    toast('Saved to My Templates. Use it to create a separate editable design.')
  const importFile = ([file]: File[]) =>
    runExclusive(async () => {
      if (!file) return
      const importPromise = importTemplateFromFile(scope, file)
      toast('Uploading your template. This may take a few minutes.', 'info', importPromise)
      await importPromise
      showTemplateSavedToast()
    })
  return (
    <Section
      className="qv-section-quiet"
      title="Add a reusable template"
      initiallyOpen={hasNoTemplates}
    >
      <Toolbar>
        <Button
          size="small"
          disabled={busy || !isOpenDesignSaved}
          onClick={() => void saveAsReusableTemplate(core)}
        >
          Save open design as template
        </Button>
        <SelectFilesButton
          size="small"
          accept=".json,.qvdesign.json"
          disabled={busy}
          onFiles={(files) => void importFile(files)}
        >
          Upload editable QV template
        </SelectFilesButton>
        <FileUploadButton
          label="Upload template artwork"
          tone="secondary"
          allowedExtensions={['png', 'jpg', 'jpeg', 'webp', 'svg']}
          maxEachBytes={8 * 1024 * 1024}
          disabled={busy}
          onBusyChange={(isBusy) => setTabStatus('Templates', { busy: isBusy })}
          onUploaded={async ([file]) => {
            if (!file) return
            // The button has already checked the type and size of the file, and shows any errors.
            const name = file.title || file.original_name || file.name
            await saveArtworkTemplate(scope, { id: file.id, name }, format)
            showTemplateSavedToast()
          }}
        />
        <Button size="small" icon="folder" disabled={busy} onClick={() => setChoosingArtwork(true)}>
          Artwork from My Files
        </Button>
        <Button tone="quiet" size="small" disabled={busy} onClick={() => showTab('Brand kits')}>
          Logos &amp; licensed fonts
        </Button>
      </Toolbar>
      {!isOpenDesignSaved && (
        <HintText>Save the open design first to reuse its exact revision.</HintText>
      )}
      <SelectField
        label="Artwork format"
        value={formatKey}
        disabled={busy}
        onChange={setFormatKey}
        options={DESIGN_FORMATS.map(({ key, name }) => ({ value: key, label: name }))}
      />
      <HintText>
        QV JSON preserves editable layers. Uploaded PNG/JPG/WebP artwork stays one image layer;
        simplified SVG can also be attached from My Files. PDF/Word imports are available under
        Company Templates.
      </HintText>
      <TemplateArtworkPicker
        isOpen={isChoosingArtwork}
        format={format}
        onSaved={showTemplateSavedToast}
        onClose={() => setChoosingArtwork(false)}
      />
    </Section>
  )
}
