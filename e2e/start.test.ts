import { expect, test } from './app.ts'

test('opening the service’s address shows the app at /v2/chat', async ({ page }) => {
  await page.goto('/')
  await expect(page).toHaveURL(/\/v2\/chat$/)
  await expect(page.locator('#root')).not.toBeEmpty()
})

/** Removes browser features that an iPhone 8 doesn't have. */
function removeNewFeatures() {
  for (const [owner, names] of [
    [Navigator.prototype, ['pdfViewerEnabled']],
    [URL, ['canParse']],
    [URLSearchParams.prototype, ['size']],
    [String.prototype, ['toWellFormed']],
    [ReadableStream.prototype, ['values', Symbol.asyncIterator]],
    [Array.prototype, ['toSorted', 'toReversed', 'toSpliced', 'with']],
  ] as const)
    for (const name of names) Reflect.deleteProperty(owner, name)
}

test('files can be previewed in an older browser, such as that of an iPhone 8', async ({
  page,
}) => {
  await page.addInitScript(removeNewFeatures)
  await page.goto('/?openMyFiles=1')
  await page.getByRole('button', { name: 'Open preview of permit-scan.pdf' }).click()
  await expect(page.getByRole('group', { name: 'Page 1' })).toContainText('Permit 771')
})

test('in a browser without popovers, a menu is still displayed next to its button', async ({
  page,
}) => {
  await page.addInitScript(() => {
    for (const name of ['popover', 'showPopover', 'hidePopover'])
      Reflect.deleteProperty(HTMLElement.prototype, name)
    // This browser knows the `popover` attribute and would hide the elements, so don't set it.
    const { setAttribute } = Element.prototype
    Element.prototype.setAttribute = function (name, value) {
      if (name !== 'popover') setAttribute.call(this, name, value)
    }
  })
  await page.goto('/?openDailyTasks=1')
  // In older browsers, fixed elements in a panel are positioned relative to the panel, because it
  // is a container for `@container` queries.
  await page.addStyleTag({ content: '.qv-panel { contain: layout }' })
  const priorities = page.getByRole('button', { name: /^Priority for/ })
  await priorities.last().click()
  await page.getByRole('menuitemradio', { name: 'High' }).click()
  await expect(page.getByRole('menu')).toHaveCount(0)
})

test('a browser that is too old shows a message instead of the app', async ({ page }) => {
  await page.addInitScript(() => Reflect.deleteProperty(Intl, 'Segmenter'))
  await page.goto('/', { waitUntil: 'commit' })
  await expect(page.getByText('Quorvin needs a newer browser')).toBeVisible()
  await expect(page.locator('#root')).toHaveCount(0)
})

test.describe('iPhone', () => {
  const safari = 'Version/18.0 Mobile/15E148 Safari/604.1'
  const system = 'iPhone; CPU iPhone OS 18_0 like Mac OS X'
  test.use({ userAgent: `Mozilla/5.0 (${system}) AppleWebKit/605.1.15 ${safari}` })

  test('in Safari on an iPhone, the instructions for adding the app to the home screen are shown only once', async ({
    page,
  }) => {
    const prompt = page.getByRole('complementary', { name: 'Install Quorvin' })
    await page.clock.install()
    for (const visit of ['first', 'second']) {
      await page.goto('/')
      await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible()
      await page.clock.runFor(6000)
      await expect(prompt).toHaveCount(visit === 'first' ? 1 : 0)
      if (visit === 'first') await prompt.getByRole('button', { name: 'Close' }).click()
    }
  })
})
