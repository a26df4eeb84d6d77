/*
 * Lets the user pick a starting Dashboard from a row of tabs, with a preview of the selected one
 * below. Selecting a tab and choosing a template are the same action: `choices.template` decides
 * which tab is selected, which one can be reached with the Tab key and what the preview shows.
 * Arrow keys move both the choice and the focus. The preview tries an image first, then a minimal
 * preview and finally a plain drawing.
 */
import { useRef, useState, type KeyboardEvent } from 'react'
import { Badge, HintText, Notice } from '../../../kit/ui/index.ts'
import { hasModifierKey, mirrorArrowKeyInRtl } from '../../../lib/keys.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { isMinimalDashboardTemplate } from '../../isMinimalDashboardTemplate.ts'
import { MinimalDashboardPreview } from '../../MinimalDashboardPreview.tsx'
import type { SetupScreenProps } from '../setup.ts'
import { ScreenHead } from './ScreenHead.tsx'

/**
 * Maps template keys to image file names without their extension. The two can differ, as with
 * `here_to_work`, so a name can't be derived from its key. Templates that aren't listed skip the
 * image.
 */
const DASHBOARD_PRESET_IMAGES: Readonly<Record<string, string>> = {
  basic: 'basic',
  simple_updates: 'simple-updates',
  keep_me_on_time: 'keep-me-on-time',
  here_to_work: 'i-am-here-to-work',
  none: 'none',
  quick_actions: 'quick-actions',
}

/**
 * Keys that aren't listed give undefined, which the key handler treats as nothing to do.
 */
const STEP_BY_KEY: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowLeft: -1 }

export function SetupDashboardScreen({ choices, choose, templates }: SetupScreenProps) {
  // Needed to reach the tab buttons when the focus has to follow the arrow keys.
  const tabs = useRef<HTMLDivElement>(null)
  const selectedTemplate = templates.find(({ key }) => key === choices.template)
  // Implements the usual keyboard behavior of a tab list. Only the selected tab has a `tabIndex`
  // of 0, so the arrow keys are the way to reach the others by keyboard.
  function handleKeyDown(event: KeyboardEvent) {
    // The key is mirrored first, so that in right-to-left layouts the arrows still follow the
    // visual order of the tabs.
    const step = STEP_BY_KEY[mirrorArrowKeyInRtl(event)]
    // Leaves before `preventDefault`, so that other keys and shortcuts with modifier keys keep
    // their normal effect. Without a selected template there is no position to move from.
    if (!step || !selectedTemplate || hasModifierKey(event)) return
    event.preventDefault()
    // Adding the length keeps the sum from being negative, so the selection wraps around at both
    // ends. With 6 templates, going left from index 0 gives (0 - 1 + 6) % 6 = 5, and going right
    // from index 5 gives (5 + 1 + 6) % 6 = 0.
    const newTemplateIndex =
      (templates.indexOf(selectedTemplate) + step + templates.length) % templates.length
    choose({ template: templates[newTemplateIndex]!.key })
    // The index fits because the tabs are the only buttons in this element and are rendered in the
    // order of `templates`. The button can take the focus even before the next render, since a
    // `tabIndex` of -1 only excludes it from the Tab key.
    tabs.current?.querySelectorAll('button')[newTemplateIndex]?.focus()
  }
  return (
    <>
      <ScreenHead title="Select Your Starting Dashboard">
        Pick a view that puts the right information in front of you. Tap a tab to preview and select
        it.
      </ScreenHead>
      {templates.length === 0 ? (
        <Notice tone="error">
          Dashboard choices are unavailable. Finish later and try again after refreshing.
        </Notice>
      ) : (
        <div
          ref={tabs}
          className="qv-setup-tabs"
          role="tablist"
          tabIndex={-1}
          aria-label="Starting Dashboard"
          onKeyDown={handleKeyDown}
        >
          {templates.map(({ key, label }) => (
            <button
              key={key}
              id={`qv-dash-tab-${key}`}
              type="button"
              role="tab"
              aria-selected={key === choices.template}
              aria-controls="qv-dash-preview"
              tabIndex={key === choices.template ? 0 : -1}
              data-qv-shape-preserve="setup"
              onClick={() => choose({ template: key })}
            >
              {label}
            </button>
          ))}
        </div>
      )}
      {selectedTemplate && (
        <div
          id="qv-dash-preview"
          className="qv-setup-dashboard"
          role="tabpanel"
          aria-labelledby={`qv-dash-tab-${selectedTemplate.key}`}
        >
          <DashboardTemplatePreview
            key={selectedTemplate.key}
            template={selectedTemplate.key}
            label={selectedTemplate.label || 'Selected'}
          />
          <p>
            {selectedTemplate.description} <Badge tone="accent">✓ Selected</Badge>
          </p>
        </div>
      )}
      <HintText>
        Later, click the <strong>gear icon on your Dashboard</strong> to customize both your desktop
        and mobile layouts.
      </HintText>
    </>
  )
}

/** Preview image of a dashboard template, or a simple drawing if the image is missing. */
function DashboardTemplatePreview({ template, label }: { template: string; label: string }) {
  // Remembers that the image failed to load, so that a fallback replaces it. The screen sets the
  // template as this component's `key`, so selecting another template starts again with false.
  const [isBroken, setBroken] = useState(false)
  const picture = DASHBOARD_PRESET_IMAGES[template]
  if (picture && !isBroken)
    return (
      <img
        src={resolveAssetUrl(`/images/dashboard-presets/${picture}.webp`)}
        alt={`${label} Dashboard preview`}
        width={512}
        height={329}
        loading="lazy"
        onError={() => setBroken(true)}
      />
    )
  // Reached both by templates without an image and by those whose image failed to load.
  if (isMinimalDashboardTemplate(template))
    return <MinimalDashboardPreview mode={template} label={label} />
  // Last resort for templates that have neither an image nor a minimal preview. The view box
  // matches the image size of 512 × 329, so both have the same proportions.
  return (
    <svg
      viewBox="0 0 512 329"
      role="img"
      aria-label={`${label} Dashboard preview placeholder`}
      fill="currentColor"
    >
      <rect width={512} height={329} opacity={0.08} />
      <rect x={42} y={32} width={428} height={34} rx={8} opacity={0.12} />
      <rect x={42} y={82} width={428} height={44} rx={8} opacity={0.16} />
      {[42, 190, 338].map((x) => (
        <rect key={x} x={x} y={143} width={132} height={118} rx={9} opacity={0.12} />
      ))}
      <text x={256} y={300} fontSize={14} textAnchor="middle" opacity={0.65}>
        Dashboard preview
      </text>
    </svg>
  )
}
