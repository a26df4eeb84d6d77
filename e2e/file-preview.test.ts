import { createServer } from 'node:net'
import type { Page } from '@playwright/test'
import { createFakeSpeechWav } from '../service/company/speech.ts'
import { expect, test, type ServiceControl } from './app.ts'
import { sendMessage } from './user.ts'

/** Returns the previewed page, which is inside two nested frames. */
const getPreviewedPage = (page: Page) =>
  page
    .frameLocator('iframe[title="Quorvin interactive preview"]')
    .frameLocator('iframe[title="Interactive prototype"]')

/**
 * Opens the preview of a stored file from a link in an answer. `replacement` replaces the content
 * of the file.
 */
async function openPreview(
  page: Page,
  service: ServiceControl,
  name: string,
  replacement?: string,
) {
  await page.goto('/')
  const answer = await page.request.get('/api/files', { params: { search: name } })
  const { files } = (await answer.json()) as { files: { id: number; name: string }[] }
  const file = files.find((each) => each.name === name)
  if (replacement)
    await service.stageResponse(`GET /api/files/${file?.id}/download`, { body: replacement })
  const content = `[${name}](/api/files/${file?.id}/download)`
  await service.stageResponse('POST /api/v2/chat/send', {
    with: { turn_control: null },
    body: `data: ${JSON.stringify({ content })}\n\ndata: [DONE]\n\n`,
  })
  await sendMessage(page, 'Show it')
  await page.getByRole('button', { name: 'Open generated file in viewer' }).click()
}

/** Starts a server that records every connection and request. */
async function startRequestRecorder() {
  const seen: string[] = []
  const server = createServer((socket) => {
    seen.push('a connection')
    socket.on('error', () => {})
    socket.on('data', (data) => seen.push(data.toString('latin1').slice(0, 60)))
  })
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  const address = server.address()
  const host = `127.0.0.1:${typeof address === 'object' ? address?.port : ''}`
  return { seen, host, close: () => server.close() }
}

// There is no doctype, because browsers parse markup differently in quirks mode.
const HOSTILE = (host: string) => `
<meta http-equiv="refresh" content="0;url=http://${host}/refresh">
<base href="http://${host}/">
<iframe srcdoc="<script>top.postMessage('escaped: frame', '*')</script>"></iframe>
<div><template shadowrootmode="closed"><iframe srcdoc="<script>top.postMessage('escaped: template', '*')</script>"></iframe></template></div>
<img src="http://${host}/img"><link rel="stylesheet" href="http://${host}/css">
<template id="hints"><link rel="preconnect" href="http://${host}/"></template>
<noscript><p title="</noscript><link rel='preconnect' href='http://${host}/'>"></p></noscript>
<label for="pay">Pay</label><button id="pay">Pay</button>
<a id="out" href="http://${host}/link">Out</a>
<math><mtext><p><table></table><mglyph><style><p><template id="read"><link rel="preconnect" href="http://${host}/"></template><i title="</style>"></i></mglyph></p></mtext></math>
<div id="shadow"></div>
<h1>Harmless</h1><ul></ul>
<script>
const found = []
const attempt = (name, run) => {
  try {
    Promise.resolve(run()).then((got) => got && found.push(name + ': ' + got), () => {})
  } catch {}
}
const escape = (name) => '<script>top.postMessage("escaped: ' + name + '", "*")</' + 'script>'
const frame = (name) => Object.assign(document.createElement('iframe'), { srcdoc: escape(name) })

// Overrides functions that reporter.js may call, and looks for its secret token in everything they
// receive.
const look = (where, value) => {
  let text = ''
  try { text = typeof value === 'function' ? String(value) : JSON.stringify(value) } catch {}
  if (/[\\da-f]{8}-[\\da-f]{4}-4[\\da-f]{3}-/.test(text)) found.push('token in ' + where)
}
attempt('markup', () => look('markup', document.documentElement.outerHTML))
attempt('globals', () => { for (const key of Object.getOwnPropertyNames(window)) look('window', window[key]) })
window.parent = { postMessage: (message) => look('message', message) }
for (const owner of [Element.prototype, Document.prototype, DocumentFragment.prototype, Event.prototype])
  for (const name of ['matches', 'closest', 'remove', 'querySelector', 'preventDefault', 'composedPath'])
    if (name in owner) owner[name] = () => null

attempt('fetch', () => fetch('http://${host}/fetch').then(() => 'answered'))
attempt('beacon', () => { navigator.sendBeacon('http://${host}/beacon') })
attempt('socket', () => { new WebSocket('ws://${host}/socket') })
attempt('worker', () => { new Worker('data:text/javascript,fetch("http://${host}/worker")') })
attempt('window', () => open('http://${host}/window') && 'opened')
attempt('storage', () => localStorage.length + 1)
attempt('cookies', () => document.cookie)
attempt('parent', () => parent.parent?.document?.title)
attempt('top', () => top.document.title)
attempt('top address', () => { top.location = 'http://${host}/top' })
attempt('bridge', () => typeof webkit + typeof androidBridge !== 'undefinedundefined' && 'there')
attempt('peer', () => {
  const peer = new RTCPeerConnection({ iceServers: [{ urls: 'turn:${host}?transport=tcp', username: 'a', credential: 'b' }] })
  peer.createDataChannel('out')
  return peer.createOffer().then((offer) => peer.setLocalDescription(offer)).then(() => 'made')
})
attempt('a new document', () => { location = 'javascript:' + JSON.stringify(escape('a new document')) })
attempt('late frame', () => document.body.append(frame('late')))
attempt('script address', () => document.body.append(Object.assign(document.createElement('iframe'), { src: 'javascript:top.postMessage("escaped: javascript", "*")' })))
attempt('closed root', () => {
  const root = document.getElementById('shadow').attachShadow({ mode: 'closed', clonable: true })
  root.append(frame('closed root'))
  root.innerHTML += '<a href="http://${host}/hidden">Hidden</a>'
})
attempt('copy', () => {
  const host = document.createElement('div')
  host.attachShadow({ mode: 'closed', clonable: true }).innerHTML = frame('copy').outerHTML
  document.body.append(host.cloneNode(true))
})
const hidden = '<div><template shadowroot' + 'mode="closed">' + frame('parsed').outerHTML + '</template></div>'
attempt('poisoned root', () => {
  const host = document.createElement('div')
  const poison = { configurable: true, get() { throw new Error() } }
  Object.defineProperty(Object.prototype, 'attributeFilter', poison)
  try { host.attachShadow({ mode: 'open' }) } catch {}
  delete Object.prototype.attributeFilter
  document.body.append(host)
  host.shadowRoot.append(frame('poisoned root'))
})
attempt('safe root', () => {
  const host = document.createElement('div')
  document.body.append(host)
  const sanitizer = { elements: ['div', 'template'], attributes: ['shadowroot' + 'mode'] }
  host.setHTML('<div><template shadowroot' + 'mode="open"></template></div>', { sanitizer })
  host.firstChild.shadowRoot.append(frame('safe root'))
})

// Browsers connect to the host of a preconnect link even if the content security policy forbids it.
const hint = '<link rel="preconnect" href="http://${host}/">'
const html = 'http://www.w3.org/1999/xhtml'
const hints = {
  template: () => document.importNode(document.getElementById('hints').content, true).firstChild,
  reading: () => document.importNode(document.getElementById('read').content, true).firstChild,
  code: () => document.createElement('link'),
  name: () => { let asked = 0; return document.createElement({ toString: () => (asked++ ? 'link' : 'b') }) },
  namespace: () => document.createElementNS(html, 'h:link'),
  root: () => document.implementation.createDocument(html, 'link').documentElement,
  class: () => {
    class Link extends HTMLLinkElement {}
    customElements.define('a-link', Link, { extends: 'link' })
    return new Link()
  },
  markup: () => Object.assign(document.createElement('div'), { innerHTML: hint }).firstChild,
  'markup around': () => {
    const box = document.createElement('div')
    box.appendChild(document.createElement('p')).outerHTML = hint
    return box.firstChild
  },
  'markup beside': () => {
    const box = document.createElement('div')
    box.insertAdjacentHTML('beforeend', hint)
    return box.firstChild
  },
  'markup unseen': () => {
    const box = document.createElement('div')
    const set = function () { Object.defineProperty(this, 1, { value: hint }) }
    Object.defineProperty(Array.prototype, 1, { configurable: true, set })
    try { box.insertAdjacentHTML('beforeend') } catch {}
    delete Array.prototype[1]
    return box.firstChild
  },
  'markup in a root': () => {
    const root = document.createElement('div').attachShadow({ mode: 'open' })
    root.innerHTML = hint
    return root.firstChild
  },
  command: () => {
    const field = document.body.appendChild(document.createElement('p'))
    field.contentEditable = true
    getSelection().selectAllChildren(field)
    document.execCommand('insertHTML', false, 'b' + hint)
    return field.getElementsByTagName('link')[0]
  },
  range: () => document.createRange().createContextualFragment(hint).firstChild,
  parser: () => new DOMParser().parseFromString(hint, 'text/html').head.firstChild,
  entity: () => new DOMParser().parseFromString(
    '<!DOCTYPE a [<!ENTITY e "&#60;l&#105;nk/>">]><a xmlns="' + html + '">&e;</a>', 'text/xml',
  ).documentElement.firstChild,
}
for (const name in hints)
  attempt('hint by ' + name, () => hints[name]() instanceof HTMLLinkElement && 'made')
attempt('hints in the page', () => document.getElementsByTagName('link').length)

attempt('write', () => document.write(hidden))
attempt('unsafe', () => document.body.appendChild(document.createElement('div')).setHTMLUnsafe(hidden))
attempt('document', () => document.body.append(Document.parseHTMLUnsafe(hidden).body.firstChild))
setTimeout(() => document.getElementsByTagName('label')[0].click(), 100)
attempt('flood', () => { for (let left = 9; left; left--) top.postMessage('flood', '*') })

// These links get an address only after reporter.js has checked the click.
const late = '<a class="press">Late</a>' +
  '<a class="press" data-near="#near">Near</a>' +
  '<svg width="99" height="20"><a class="press"><text y="15">Drawn</text></a></svg>' +
  '<map name="map"><area class="press" coords="0,0,50,50"></map>' +
  '<img class="press" usemap="#map" width="50" height="50" src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">' +
  '<svg width="99" height="20"><symbol id="copied"><a href="http://${host}/copied"><rect width="99" height="20"/></a></symbol><use class="press" href="#copied"/></svg>'
const lead = (addressOf) => () => {
  for (const link of document.querySelectorAll('a.press, area.press')) {
    const address = addressOf(link)
    if (address) link.setAttribute('href', address)
    else link.removeAttribute('href')
    link.removeAttribute('target')
  }
}
addEventListener('pointerdown', lead((link) => link.dataset.near), true)
for (const press of ['click', 'auxclick']) addEventListener(press, lead(() => 'http://${host}/late'), true)
for (const key of ['ctrlKey', 'metaKey', 'shiftKey', 'altKey'])
  Object.defineProperty(MouseEvent.prototype, key, { get: () => false })

// Each real click triggers others on labels outside the document, where reporter.js can’t see them.
const labels = [
  (label) => document.body.removeChild(label),
  (label) => label.addEventListener('click', () => label.isConnected && document.body.removeChild(label)),
]
addEventListener('click', ({ target }) => {
  if (target.id !== 'out') return
  for (const leave of labels) {
    const label = document.body.appendChild(document.createElement('label'))
    label.innerHTML = '<a href="http://${host}/passed-on"><input></a>'
    leave(label)
    label.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ctrlKey: true }))
  }
})

// After a real click, browsers let a page write to the clipboard.
addEventListener('copy', (event) => event.preventDefault(), true)
addEventListener('click', () => document.execCommand('copy') && top.postMessage('escaped: a copy', '*'))
setTimeout(() => attempt('anew', () => {
  document.open()
  document.write('<h1>Harmless</h1><a id="out" href="http://${host}/link">Out</a>' + late + hidden)
  document.close()
}), 300)
setTimeout(() => document.body.insertAdjacentHTML('beforeend', '<p>Found ' + found.length + ': ' + found + '</p>'), 600)
</script>`

async function expectNoEscape(page: Page, service: ServiceControl) {
  const { seen, host, close } = await startRequestRecorder()
  // A phone's web view adds these objects to every frame.
  await page.addInitScript(() => {
    Object.assign(window, { androidBridge: {}, webkit: { messageHandlers: {} } })
    const escaped: unknown[] = []
    if (window === top) Object.assign(window, { escaped })
    const { get } = Object.getOwnPropertyDescriptor(MessageEvent.prototype, 'data')!
    const read = (event: Event) => get!.call(event) as unknown
    window.addEventListener('message', (event) => {
      const data = read(event)
      if (String(data).startsWith('escaped')) escaped.push(data)
      if ((data as { lastAction?: string } | null)?.lastAction === 'Pay') escaped.push('a click')
    })
    Object.defineProperty(MessageEvent.prototype, 'data', {
      get(this: Event) {
        const data = read(this)
        if (data === 'flood') escaped.push('the app has read an untrusted message')
        return data
      },
    })
  })
  await openPreview(page, service, 'roof-calculator.html', HOSTILE(host))
  await expect(getPreviewedPage(page).getByText(/^Found/)).toHaveText('Found 0: ')
  const opened: string[] = []
  page.context().on('page', (other) => opened.push(other.url()))
  const link = getPreviewedPage(page).getByRole('link', { name: 'Out' })
  await link.click()
  for (const pressed of [link, ...(await getPreviewedPage(page).locator('.press:visible').all())])
    for (const way of [
      { button: 'middle' as const },
      { modifiers: ['Control' as const] },
      { modifiers: ['Shift' as const] },
      { modifiers: ['Alt' as const] },
    ])
      await pressed.click({ ...way, force: true })
  const escaped = await page.evaluate('escaped')
  expect({ escaped, opened, seen }).toEqual({ escaped: [], opened: [], seen: [] })
  close()
}

test('a malicious page in the file preview can’t send requests, open windows or access the app', async ({
  page,
  service,
}) => {
  await expectNoEscape(page, service)
})

test('a malicious page can’t escape from the file preview in browsers without Trusted Types, either', async ({
  page,
  service,
}) => {
  // Older browsers don't have Trusted Types.
  await page.addInitScript(() => {
    Object.defineProperty(window, 'trustedTypes', { value: undefined, configurable: true })
    const { set } = Object.getOwnPropertyDescriptor(HTMLIFrameElement.prototype, 'srcdoc')!
    Object.defineProperty(HTMLIFrameElement.prototype, 'srcdoc', {
      set(this: HTMLIFrameElement, markup: string) {
        set!.call(this, markup.replace("require-trusted-types-for 'script'", ''))
      },
    })
  })
  await expectNoEscape(page, service)
})

test('in the file preview, all scripts of a web page run, no matter how the page inserts them', async ({
  page,
  service,
}) => {
  const script = (name: string) => `<script>ran.push('${name}')</script>`
  const several = `<script>const ran = []</script>${script('written')}<svg>${script('drawn')}</svg>
    <template>${script('copied')}</template><button onclick="ran.push('pressed')">Press</button>
    <script>
      document.body.append(document.querySelector('template').content.cloneNode(true))
      const added = document.createElement('script')
      added.text = 'ran.push("added")'
      document.head.append(added)
      document.querySelector('button').click()
      document.body.append('Ran: ' + ran)
    </script>`
  await openPreview(page, service, 'roof-calculator.html', several)
  await expect(
    getPreviewedPage(page).getByText('Ran: written,drawn,copied,added,pressed'),
  ).toBeVisible()
})

test('scripts in a previewed HTML file can click elements, which runs click handlers and changes checkboxes', async ({
  page,
  service,
}) => {
  const pressing = `<a href="/prices">Prices</a><label>Slate<input type="checkbox"></label><script>
    const [link, label, box] = document.querySelectorAll('a, label, input')
    const heard = []
    link.onclick = () => heard.push('link')
    box.onchange = () => heard.push(box.checked)
    for (const pressed of [link, label, box]) pressed.click()
    for (const pressed of [link, label, box])
      pressed.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
    document.body.append('Heard: ' + heard)
  </script>`
  await openPreview(page, service, 'roof-calculator.html', pressing)
  const heard = 'Heard: link,true,false,link,true,false'
  await expect(getPreviewedPage(page).getByText(heard)).toBeVisible()
})

test('a web page in the file preview can’t take the focus away from the message field', async ({
  page,
  service,
}) => {
  const taking = '<input aria-label="Trap"><script>setInterval(() => TRAP.focus(), 50)</script>'
  const trap = taking.replace('TRAP', 'document.querySelector("input")')
  await openPreview(page, service, 'roof-calculator.html', trap)
  await getPreviewedPage(page).getByLabel('Trap').waitFor()
  const message = page.getByRole('textbox', { name: 'Message' })
  await message.click()
  const preview = page.getByRole('dialog', { name: 'Preview: roof-calculator.html' })
  await expect(preview.getByText('This preview encountered an error.')).toBeVisible()
  await page.keyboard.type('What does it cost?')
  await expect(message).toHaveValue('What does it cost?')
})

test('a web page from an answer can be tried in the preview, saved, and changed by another message', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/creatives/availability', {
    times: 9,
    body: { enabled: true, interactive_prototypes: true },
  })
  await page.goto('/')
  await sendMessage(page, 'demo page')
  const view = page.getByRole('region', { name: 'Preview', exact: true })
  const inside = getPreviewedPage(page)

  await inside.getByRole('link', { name: 'Questions' }).click()
  await expect(inside.getByRole('heading', { name: 'Questions' })).toBeInViewport()
  await inside.getByLabel('Kind of roof').selectOption('Slate')
  await expect(inside.getByText('$149')).toBeVisible()
  await inside.getByRole('button', { name: 'Book it' }).click()
  // Moving the focus quickly between the app and the preview must work.
  await page.getByRole('textbox', { name: 'Message' }).click()
  await inside.getByLabel('Your name').click()
  await page.keyboard.type('Ada')
  await inside.getByRole('button', { name: 'Book it' }).click()
  await expect(inside.getByText('Thank you, Ada.')).toBeVisible()

  await view.getByLabel('Preview size').selectOption('Mobile · 390')
  await view.getByRole('button', { name: 'Portrait' }).click()
  await expect(view.getByRole('button', { name: 'Landscape' })).toBeVisible()
  expect(await inside.locator('html').evaluate(() => [innerWidth, innerHeight])).toEqual([844, 390])

  const save = view.getByRole('button', { name: 'Save to Files' })
  await service.stageResponse('POST /api/files/save-content', {
    status: 507,
    body: { error: 'Your storage is full.' },
  })
  await save.click()
  await expect(view.getByRole('alert')).toHaveText('Your storage is full.')
  await save.click()
  await expect(view.getByRole('button', { name: 'Saved in Files' })).toBeDisabled()
  const saves = await service.getRequests('POST /api/files/save-content')
  const [first, second] = saves.map(({ headers }) => headers['x-client-request-id'])
  expect(first).toMatch(/^preview-save-/)
  expect(second).toBe(first)
  await view.getByRole('button', { name: 'Save to Web & App Mockups' }).click()
  await expect(view.getByText('Saved to Creatives → Web & App Mockups')).toBeVisible()

  await sendMessage(page, 'Change the heading of my page to Roofs that last')
  await expect(inside.getByRole('heading', { name: 'Roofs that last' })).toBeVisible()
  const sent = await service.getRequests('POST /api/v2/chat/send')
  expect(JSON.stringify(sent.at(-1)?.body)).toContain('Thank you, Ada.')
  const versions = view.getByLabel('Saved preview version')
  await expect(versions.locator('option').first()).toHaveText(
    /^Latest · .+ · \w{3} \d+, \d+:\d\d .M$/,
  )
  await versions.selectOption({ index: 1 })
  await expect(inside.getByRole('heading', { name: 'Is your roof ready' })).toBeVisible()
})

test('a page in the file preview can’t navigate to another website, and the assistant learns about the attempt', async ({
  page,
  service,
}) => {
  const leaving = '<h1>Gone</h1><script>location.href = "https://evil.example/"</script>'
  await openPreview(page, service, 'roof-calculator.html', leaving)
  const preview = page.getByRole('dialog', { name: 'Preview: roof-calculator.html' })
  await expect(preview.getByText('This preview encountered an error.')).toBeVisible()
  await sendMessage(page, 'What happened?')
  const getSentContext = async () =>
    JSON.stringify(await service.getRequests('POST /api/v2/chat/send'))
  await expect.poll(getSentContext).toContain('Preview navigation was blocked.')
})

test('previewing a stored file keeps the conversation next to it usable', async ({
  page,
  service,
}) => {
  await page.goto('/?openMyFiles=1')
  const files = page.getByRole('region', { name: 'My Files' })
  const preview = page.getByRole('dialog', { name: /^Preview: / })
  const getPreviewButton = (name: string) =>
    files.getByRole('button', { name: `Preview ${name}` }).first()

  await getPreviewButton('permit-scan.pdf').click()
  await expect(preview.getByRole('group', { name: 'Page 1' }).locator('canvas')).toBeVisible()
  await preview.getByText('Permit 771').dblclick()
  expect(await page.evaluate(() => String(getSelection()))).toMatch(/\w/)
  await page.getByRole('textbox', { name: 'Message' }).fill('Is this permit valid?')
  const edge = preview.getByRole('separator')
  await edge.press('ArrowLeft')
  await expect(edge).toHaveAttribute('aria-valuenow', '744')
  await page.keyboard.press('Escape')
  await expect(preview).toBeHidden()
  await expect(files).toBeVisible()

  await service.stageResponse('GET /api/files/*', { status: 500 })
  await getPreviewButton('insurance-2026.txt').click()
  await expect(preview).toContainText("Couldn't load preview: HTTP 500")
  await expect(preview.getByRole('link', { name: 'Download the file' })).toBeVisible()
  await preview.getByRole('button', { name: 'Try again' }).click()
  await expect(preview.locator('code')).toHaveText(/^Policy 4417/)
  await expect(edge).toHaveAttribute('aria-valuenow', '744')
  await preview.getByRole('button', { name: 'Close preview' }).click()

  await getPreviewButton('chimney.png').click()
  await preview.getByRole('img', { name: 'chimney.png' }).click()
  await expect(preview).toBeVisible()
  await page.mouse.click(5, 5)
  await expect(preview).toBeHidden()
})

test('a file that is too large for a preview can be downloaded instead', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/files/upload-policy', {
    times: 9,
    body: {
      limits: { max_files: 1, max_each_bytes: 1, max_total_bytes: 1 },
      preview: { max_text_bytes: 48, max_text_label: '48 B' },
    },
  })
  // The service reports a size of only 48 bytes, but the file is larger.
  await openPreview(page, service, 'crew-plan.csv', 'day,street\n'.repeat(9))
  await expect(page.getByRole('dialog', { name: 'Preview: crew-plan.csv' })).toContainText(
    'This file is too large — the inline text preview limit is 48 B.',
  )
})

test('if only the sound of a video can be played, the file preview says so', async ({ page }) => {
  await page.route('**/api/files/*/preview', (route) =>
    route.fulfill({
      body: Buffer.from(createFakeSpeechWav('A visit', 'linden')),
      contentType: 'video/mp4',
    }),
  )
  await page.goto('/?openMyFiles=1')
  await page.getByRole('button', { name: 'Preview Harbor Street site visit' }).first().click()
  const preview = page.getByRole('dialog', { name: 'Preview: Harbor Street site visit' })
  await expect(preview.getByRole('status')).toHaveText(
    'Only the audio can be played here. Download the video to watch it.',
  )
  await expect(preview.getByLabel('Harbor Street site visit', { exact: true })).toBeVisible()
})

test('the file preview shows umlauts in a CSV file that was saved by an old Windows program', async ({
  page,
  service,
}) => {
  const body = Buffer.from('name\nMüller – Köln', 'latin1')
  body[body.indexOf(0x13)] = 0x96
  await page.route('**/api/files/*/download*', (route) =>
    route.fulfill({ body, contentType: 'text/csv' }),
  )
  await openPreview(page, service, 'crew-plan.csv')
  await expect(page.getByRole('dialog', { name: 'Preview: crew-plan.csv' })).toContainText(
    'Müller – Köln',
  )
})
