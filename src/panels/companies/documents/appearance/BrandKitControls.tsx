/*
 * Offers the brand kits of a company and a choice about the logo, and confirms the selected kit in
 * a status line. It keeps no state of its own: the picker's result goes to `previewBrand`, and
 * `brand` and `withLogo` are read back from the shared `appearance`. Both controls are disabled
 * while the appearance is being saved.
 */
import { BrandKitPicker } from '../../../../creatives/index.ts'
import { CheckboxField, HintText, Section } from '../../../../kit/ui/index.ts'
import type { Appearance } from './useTemplateAppearance.ts'

interface BrandControlsProps {
  companyId: number
  appearance: Appearance
}

/**
 * Lets the user apply a brand kit (colors, fonts and a logo) from the Creatives studio to a
 * document template.
 */
export function BrandKitControls({ companyId, appearance }: BrandControlsProps) {
  const { brand, saving, previewBrand, withLogo, setWithLogo } = appearance
  return (
    <Section title="Apply a Brand Kit from Creatives" hidesTitleFromAssistant mountOnOpen>
      <BrandKitPicker
        companyId={companyId}
        disabled={saving}
        actionLabel="Preview brand style"
        onApply={previewBrand}
      />
      <CheckboxField
        label="Also apply the primary logo when saving"
        value={withLogo}
        disabled={saving}
        onChange={setWithLogo}
      />
      {brand && (
        <HintText role="status">
          {brand.data.name} selected. Save appearance to copy the reviewed brand version, rules and
          messaging into this template. Existing document text and pricing are preserved.
        </HintText>
      )}
    </Section>
  )
}
