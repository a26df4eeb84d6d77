// Names that code outside this project relies on. Don't rename or remove them, even if nothing here
// reads them. All other names in the page must be used in this project.

/** Used by the service's own style sheets, such as those of account themes. */
const STYLES = `
  data-qv-assistant-bubble data-qv-chat-avatar data-qv-chat-role data-qv-followup-message
  data-qv-user-bubble

  data-qv-header-action data-qv-header-icon-wrap data-qv-header-identity data-qv-panel-control
  data-qv-row-action data-qv-section-heading data-qv-shape-preserve
  data-qv-flat-tab data-qv-tab-container data-qv-tab-row

  data-qv-admin-phone data-qv-automation-phone data-qv-communications-phone
  data-qv-connections-phone data-qv-expense-phone data-qv-finance-phone data-qv-help-phone
  data-qv-new-chat-phone data-qv-pf-phone data-qv-planning-phone data-qv-publishing-phone
  data-qv-sales-phone data-qv-work-phone data-qv-mobile-cleanup data-qv-mobile-help
  data-qv-native-platform data-qv-native-view

  data-qv-collapse data-qv-company-add data-qv-expanded data-qv-field-error data-qv-image-progress
  data-qv-menu-motion data-qv-menu-page data-qv-menu-pages data-qv-notifications-menu
  data-qv-notifications-trigger data-qv-tool-hint data-qv-tutorial-card data-qv-welcome-tool

  qv-auto-help qv-brand-file-browser qv-chat-message qv-comm-service qv-company-document-row
  qv-device-notice qv-disconnect-action qv-email-open-label qv-files-type qv-goal-date-field
  qv-help-category qv-log-fields qv-mailbox-consent-title qv-mailbox-section-compact qv-mi-pilot
  qv-people qv-persona-proactivity qv-phone-disclosure qv-phone-user-name qv-plan-helper
  qv-plan-reference-files qv-planning-format qv-productivity-primary qv-project-calendar
  qv-project-resources qv-project-shared-creative qv-project-view qv-source-badge
  qv-task-move-actions qv-task-row-action qv-tool-panel qv-website-picker qv-welcome-primary
  qv-work-time-list`

/** Used by the assistant, which reads the page in addition to what panels report to it. */
const ASSISTANT = `
  data-qv-header-compact data-qv-panel-controls data-qv-panel-header data-qv-phone-header`

/** Used by support, to see which version of a feature the page contains. */
const SUPPORT = `
  data-qv-email-build data-qv-voice-acknowledgement-cadence data-qv-voice-progress-handoff`

const EXTERNAL_NAMES = new Set([STYLES, ASSISTANT, SUPPORT].join(' ').trim().split(/\s+/))

/** Finds the names that a style sheet, the code or a test looks up. */
const LOOKUPS =
  /\[(data-qv-[\w-]*\w)|(?:get|has|Have)Attribute\(\s*'(data-qv-[\w-]*\w)|\.(qv-[\w-]*\w)/g
const ATTRIBUTE = /(?<!\[)data-qv-[\w-]*\w/g
const CLASSES = /\w*[cC]lass(?:Name)?=("[^"]*"|\{[^{}]*(?:\{[^{}]*\}[^{}]*)*\})/g
/**
 * `usePhoneStylingAttribute('finance')` sets `data-qv-finance-phone`, and `dataset['qvMobileHelp']` is
 * `data-qv-mobile-help`.
 */
const PHONE_ATTRIBUTES = /(?:toolGroup="|usePhoneStylingAttribute\(')(\w+)/g
const DATASET_NAMES = /dataset\['(qv\w+)'\]/g

/**
 * Returns an error for each name in the page that nothing uses, and for each external name that is
 * missing. `texts` maps file names to contents.
 */
export function findUnusedNames(texts) {
  const lookedUp = new Set()
  const written = new Map()
  const computed = new Set()
  for (const [file, text] of texts) {
    for (const [, ...names] of text.matchAll(LOOKUPS)) lookedUp.add(names.find(Boolean))
    if (!/^src.*(?<!\.test)\.tsx?$/.test(file)) continue
    for (const [name] of text.matchAll(ATTRIBUTE)) written.set(name, file)
    for (const [, value] of text.matchAll(CLASSES))
      for (const [name] of value.matchAll(/(?<![\w/-])qv-[\w-]*\w/g)) written.set(name, file)
    for (const [, toolGroup] of text.matchAll(PHONE_ATTRIBUTES))
      computed.add(`data-qv-${toolGroup}-phone`)
    for (const [, name] of text.matchAll(DATASET_NAMES))
      computed.add(`data-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`)
  }
  const unused = [...written].filter(([name]) => !lookedUp.has(name) && !EXTERNAL_NAMES.has(name))
  const missing = [...EXTERNAL_NAMES].filter((name) => !written.has(name) && !computed.has(name))
  return [
    ...unused.map(
      ([name, file]) =>
        `${file}: nothing uses ${name}. If code outside this project does, add it to scripts/external-names.mjs`,
    ),
    ...missing.map(
      (name) =>
        `${name} is missing, but code outside this project uses it: see scripts/external-names.mjs`,
    ),
  ]
}
