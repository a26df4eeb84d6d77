/*
 * Checks how links are routed. Deep links are parsed and turned into an app address in one go, so
 * the expected text covers both functions. Clicked links are only classified, without being
 * opened.
 */
import { expect, test } from 'vitest'
import { serviceOrigin as service } from '../settings.ts'
import { parseAppUrl } from './parseAppUrl.ts'
import { getLinkDestination } from './clickedLink.ts'
import { getAppPageUrl, parseDeepLink } from './deepLinks.ts'

test.each([
  ['quorvin://thread/12', './?thread=12'],
  ['quorvin://thread//12/more', './?thread=12'],
  ['quorvin://review/5', './?review=5'],
  ['quorvin://thread/0', ''],
  ['quorvin://thread/twelve', ''],
  [`${service}/v2/chat?review_id=3&thread=12`, './?thread=12&review=3'],
  [`${service}/v2/chat?review=&review_id=3`, './?review=3'],
  [`${service}/v2/chat`, ''],
])('the deep link %s opens "%s"', (url, address) => {
  expect(getAppPageUrl(parseDeepLink(url, 'ios')!)).toBe(address)
})

test('sign-in callbacks, links to other websites and invalid links aren’t treated as deep links', () => {
  const others = ['quorvin://auth/callback', 'https://elsewhere.example/?thread=1', 'thread/12', '']
  expect(others.filter((url) => parseDeepLink(url, 'ios'))).toEqual([])
  expect(parseDeepLink('quorvin://share', 'ios')).toEqual({ share: true })
})

test('app URLs are parsed correctly in old Android web views, which put the host into the path', () => {
  // How such a web view parses `quorvin://auth/callback`.
  const url = 'quorvin:////auth/callback?code=1'
  // The parsed host is empty and the path is `//auth/callback`, which the Android fallback splits
  // after `auth`. The query isn't part of the path.
  expect(parseAppUrl(url, 'android')).toEqual({ host: 'auth', path: '/callback' })
  expect(parseAppUrl(url, 'ios')?.host).toBe('')
})

// `/reports/12` opens outside because it is root-relative. As a full URL, the same page is checked
// against the path list, which lacks it, so it stays in the web view.
test.each([
  ['/v2/chat?thread=3#last', 'app'],
  [`${service}/v2/chat`, 'app'],
  ['/?openProjects=1', 'web view'],
  ['/reports/12', 'website'],
  ['/api/files/7/download', 'website'],
  ['settings/integrations/mail', 'website'],
  ['/google-calendar/connect', 'website'],
  [`${service}/reports/12`, 'web view'],
  [`${service}/company/logo`, 'website'],
  ['https://elsewhere.example/terms', 'website'],
  ['http://elsewhere.example/', 'web view'],
  ['#part', 'web view'],
  ['', 'web view'],
  ['blob:https://localhost/1', 'web view'],
  ['mailto:maya@brightwater.example', 'web view'],
  ['https://', 'web view'],
])('a click on "%s" is handled by the %s', (href, place) => {
  expect(getLinkDestination(href, 'ios')).toBe(place)
})

test('legal pages open outside the web view on Android only', () => {
  // A full URL is needed here, because `/terms` alone would open outside on both platforms.
  expect(getLinkDestination(`${service}/terms`, 'android')).toBe('website')
  expect(getLinkDestination(`${service}/terms`, 'ios')).toBe('web view')
})
