/*
 * Shows the branding settings, which are saved in two different ways. The checkbox, the select
 * field and the header text edit the form through `formActions.change`, whereas uploading, copying
 * or removing a logo goes through `logo` and takes effect at once. The only local state is whether
 * the file picker is open, and it stays open until a copy has succeeded or the user closes it.
 */
import { bindFields } from '../../../kit/data/index.ts'
import { useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import {
  Button,
  CheckboxField,
  FieldGroup,
  SelectFilesButton,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import type { AccountSettings } from '../../account/accountSettings.ts'
import { SettingsCard } from '../../account/SettingsCard.tsx'
import type { SettingsFormActions } from '../../account/useSettingsFormActions.ts'
import { LOGO_TYPES } from './logo.ts'
import type { Logo } from './useLogoActions.ts'

/**
 * The parent supplies `logo`, so its busy flags reflect the same actions that the parent sees.
 */
interface BrandingCardProps {
  settings: AccountSettings
  formActions: SettingsFormActions
  logo: Logo
}

/**
 * `as const` keeps the values as the literals `text` and `icon` instead of widening them to
 * strings.
 */
const BRANDS = [
  { value: 'text', label: 'Quorvin AI text' },
  { value: 'icon', label: 'Quorvin icon' },
] as const

/** Settings for the logo and the text at the top of the app. */
export function BrandingCard({ settings, formActions, logo }: BrandingCardProps) {
  const [isPickerOpen, setPickerOpen] = useState(false)
  // If this is empty, the card shows “No logo uploaded” and leaves out the Remove button.
  const logoUrl = resolveAssetUrl(settings.logo_url)
  // Ties each field to a setting by its name, so the names passed below must be keys of the
  // settings.
  const field = bindFields(settings, formActions.change)
  return (
    <SettingsCard title="Branding">
      <p>
        Customize the top logo or text. The default Quorvin branding uses an icon on mobile and your
        choice below on desktop.
      </p>
      <CheckboxField label="Hide top logo" {...field('hide_top_logo')} />
      <SelectField
        label="Default desktop branding"
        help="Applies when you have no custom logo or header text. Your custom branding stays the same on every screen."
        options={BRANDS}
        {...field('header_brand_style')}
      />
      <FieldGroup
        label="Logo"
        help="PNG, JPG, SVG, or WebP. Max 2MB. Recommended height: 40-60px. Choosing an image creates a separate logo copy; your original stays in Files."
      >
        <div className="qv-settings-logo">
          {logoUrl ? <img src={logoUrl} alt="Logo" /> : <span>No logo uploaded</span>}
          <SelectFilesButton
            accept={LOGO_TYPES}
            busy={logo.isStoring}
            disabled={logo.isRemoving}
            onFiles={([image]) => image && void logo.upload(image)}
          >
            {logo.isStoring ? 'Uploading…' : 'Upload image'}
          </SelectFilesButton>
          <Button icon="folder" disabled={logo.busy} onClick={() => setPickerOpen(true)}>
            Choose from Files
          </Button>
          {logoUrl && (
            <Button
              tone="quiet"
              busy={logo.isRemoving}
              disabled={logo.isStoring}
              onClick={() => void logo.remove()}
            >
              Remove
            </Button>
          )}
        </div>
      </FieldGroup>
      <TextField
        label="Header Text (used when no logo is uploaded)"
        placeholder="Quorvin AI"
        {...field('display_name')}
      />
      <FileLibraryPicker
        isOpen={isPickerOpen}
        title="Choose a logo from Files"
        initialView="grid"
        initialType="image"
        selectionBusy={logo.busy}
        onClose={() => {
          // Closing is ignored while a logo action runs. The picker then remains available if the
          // copy fails.
          if (!logo.busy) setPickerOpen(false)
        }}
        onSelect={(image) =>
          void logo.copy(image).then((isDone) => {
            // A failed copy, or one that was refused because another action was running, keeps the
            // picker open so that the user can choose again.
            if (isDone) setPickerOpen(false)
          })
        }
      />
    </SettingsCard>
  )
}
