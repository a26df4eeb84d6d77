import type { Page } from '@playwright/test'
import { expect, test, type Kit } from './kit.ts'

type Reading = typeof import('../src/kit/context/captureDom.ts')

test('the assistant receives only the visible text of a page, without form fields, code and elements marked as private', async ({
  page,
  kit,
}) => {
  const reading = await showHtml(
    page,
    kit,
    `<p>Three quotes</p>
     <p> are <b>waiting</b>. </p>
     <p hidden>h</p><p aria-hidden="true">a</p><p data-panel-private>p</p>
     <p style="display: none">d</p><p style="visibility: hidden">v<i style="visibility: visible">!</i></p>
     <pre>pre</pre><code>code</code><div contenteditable>edit</div><textarea>area</textarea>
     <select><option>option</option></select><svg><text>svg</text></svg><style>p {}</style>
     <details><summary>More</summary>folded <details open><summary>deep</summary>deeper</details></details>
     <details open><summary>Less</summary>unfolded</details>`,
  )
  expect(await reading.evaluate((kit) => kit.captureVisibleText(document.body))).toEqual({
    text: 'Three quotes\nare\nwaiting\n.\n!\nMore\nLess\nunfolded',
    truncated: false,
  })
})

test('the assistant receives the same text from a table as from the cards that replace it on a phone', async ({
  page,
  kit,
}) => {
  await kit.open('selection')
  const reading = await kit.load<Reading>('context/captureDom.ts')
  const captureTableText = () =>
    reading.evaluate((kit) => kit.captureVisibleText(document.querySelector('.qv-table')!).text)
  const text = await captureTableText()
  expect(text).toContain('Amount')
  await page.setViewportSize({ width: 390, height: 700 })
  await expect(page.getByRole('cell', { name: /^Amount/ }).first()).toBeVisible()
  expect(await captureTableText()).toBe(text)
})

test('a long text for the assistant is cut off at the size limit, but never in the middle of a character', async ({
  page,
  kit,
}) => {
  const reading = await showHtml(page, kit, '<p>four</p><p>abc🙂</p><p>more</p>')
  const captureText = (limit: number) =>
    reading.evaluate((kit, most) => kit.captureVisibleText(document.body, most), limit)
  expect(await captureText(9)).toEqual({ text: 'four\nabc', truncated: true })
  expect(await captureText(10)).toEqual({ text: 'four\nabc🙂', truncated: true })
  expect(await captureText(100)).toEqual({ text: 'four\nabc🙂\nmore', truncated: false })
})

test('the assistant receives the fields that are marked for it, together with their labels, starting with those in the viewport', async ({
  page,
  kit,
}) => {
  const reading = await showHtml(
    page,
    kit,
    `<div style="height: 60px; overflow: auto">
       <input type="password" data-panel-field="secret" value="s">
       <input type="hidden" data-panel-field="id" value="9">
       <input type="file" data-panel-field="file">
       <input value="unmarked">
       <div data-panel-private><input data-panel-field="private" value="p"></div>
       <details><summary>Closed</summary><input data-panel-field="folded" value="f"></details>
       <div style="height: 200px"></div>
       <label>Notes <textarea data-panel-field="notes" readonly>${'n'.repeat(1501)}</textarea></label>
     </div>
     <section data-panel-section="Terms">
       <label for="paid">Paid</label><input id="paid" type="checkbox" data-panel-field="paid" checked>
       <select multiple data-panel-field="tags" aria-label="Tags" disabled>
         <option selected>Roof</option><option>Gutter</option><option selected value="x">Milton</option>
       </select>
     </section>
     <p><input data-panel-field="due" value="Friday"></p>
     <p><label>Amount</label> <input data-panel-field="amount" value="40"></p>`,
  )
  const { fields, truncated } = await reading.evaluate((kit) =>
    kit.capturePanelFields(document.body),
  )
  expect(truncated).toBe(false)
  expect(fields).toEqual([
    createFieldReport({
      label: 'Paid',
      section: 'Terms',
      display_order: 6,
      value: true,
      type: 'checkbox',
    }),
    createFieldReport({
      label: 'Tags',
      section: 'Terms',
      display_order: 7,
      value: 'Roof',
      selected_label: 'Roof, Milton',
      type: 'select-multiple',
      disabled: true,
    }),
    createFieldReport({ label: 'due', display_order: 8, value: 'Friday' }),
    createFieldReport({ label: 'Amount', display_order: 9, value: '40' }),
    createFieldReport({
      label: 'Notes',
      display_order: 5,
      in_view: false,
      value: 'n'.repeat(1500),
      type: 'textarea',
      read_only: true,
      value_truncated: true,
    }),
  ])
})

test('the assistant receives the headings, tabs and buttons that show where the user is', async ({
  page,
  kit,
}) => {
  const reading = await showHtml(
    page,
    kit,
    `<h2>Quotes</h2><h5>Small</h5>
     <button role="tab" aria-selected="true">Open</button>
     <button aria-disabled="true">Save</button>
     <button title="Close" disabled><svg></svg></button><button><svg></svg></button>
     <div data-panel-section="Terms" aria-expanded="true">Net 30</div>
     <details open><summary>Totals</summary></details>`,
  )
  const entries = await reading.evaluate((kit) => kit.captureNavigation(document.body))
  const entry = { selected: false, expanded: false, disabled: false }
  expect(entries).toEqual([
    { ...entry, label: 'Quotes', kind: 'h2' },
    { ...entry, label: 'Open', kind: 'button', selected: true },
    { ...entry, label: 'Save', kind: 'button', disabled: true },
    { ...entry, label: 'Close', kind: 'button', disabled: true },
    { ...entry, label: 'Terms', kind: 'div', expanded: true },
    { ...entry, label: 'Totals', kind: 'summary', expanded: true },
  ])
})

test('the assistant doesn’t receive the text of a private panel, only its fields and navigation', async ({
  page,
  kit,
}) => {
  await showHtml(
    page,
    kit,
    '<h2>Matters</h2><p>Dana vs. Milton</p><input data-panel-field="search">',
  )
  const report = await kit.load<typeof import('../src/kit/context/report.ts')>('context/report.ts')
  const captureReport = (panel: string, privateContent = false) =>
    report.evaluate(
      ({ capturePanelContent, buildPanelReportForAssistant }, subject) =>
        capturePanelContent(
          buildPanelReportForAssistant(subject, [], false),
          subject,
          document.body,
        ),
      { panel, surface: 'panel', selected: {}, privateContent },
    )
  const open = { content_withheld: false, visible_text: 'Matters\nDana vs. Milton' }
  const withheld = { content_withheld: true, visible_text: '' }
  const rest = { fields: [{ label: 'search' }], navigation: [{ label: 'Matters' }] }
  expect(await captureReport('files')).toMatchObject({ ...open, ...rest })
  expect(await captureReport('files', true)).toMatchObject({ ...withheld, ...rest })
  expect(await captureReport('clio_workspace')).toMatchObject({ ...withheld, ...rest })
})

test('the assistant receives only a limited number of buttons and fields from a page', async ({
  page,
  kit,
}) => {
  const reading = await showHtml(
    page,
    kit,
    '<button>Row</button><input data-panel-field="x">'.repeat(121),
  )
  const counts = await reading.evaluate((kit) => {
    const { fields, truncated } = kit.capturePanelFields(document.body)
    return [fields.length, truncated, kit.captureNavigation(document.body).length]
  })
  expect(counts).toEqual([120, true, 100])
})

async function showHtml(page: Page, kit: Kit, html: string) {
  await kit.open()
  await page.evaluate((content) => (document.body.innerHTML = content), html)
  return kit.load<Reading>('context/captureDom.ts')
}

const createFieldReport = (overrides: object) => ({
  section: '',
  in_view: true,
  selected_label: '',
  type: 'text',
  disabled: false,
  read_only: false,
  value_truncated: false,
  saved_state: 'not_verified',
  ...overrides,
})
