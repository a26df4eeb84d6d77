import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from './app.ts'

const VITE = 'node_modules/vite/bin/vite.js'

test('the production build of the phone app starts and doesn’t contain the simulated phone that tests use', async ({
  page,
}, info) => {
  const folder = info.outputPath('bundle')
  execFileSync(process.execPath, [VITE, 'build', '--mode', 'phone', '--outDir', folder])
  const scripts = readdirSync(join(folder, 'assets')).filter((name) => name.endsWith('.js'))
  const played = scripts.filter((name) =>
    readFileSync(join(folder, 'assets', name), 'utf8').includes('desktop-push-token'),
  )
  expect(played).toEqual([])

  await page.route('https://localhost/**', (route) => {
    const { pathname } = new URL(route.request().url())
    return route.fulfill({ path: join(folder, pathname === '/' ? 'index.html' : pathname) })
  })
  await page.goto('https://localhost/')
  await expect(page.getByRole('button', { name: 'Sign in or create an account' })).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)
})
