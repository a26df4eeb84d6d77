/*
 * Checks which map URLs isAllowedMapUrl accepts and how readTravelRoute builds its summary and the
 * time without traffic.
 */
import { expect, test } from 'vitest'
import { isAllowedMapUrl, readTravelRoute } from './route.ts'

/**
 * Passed explicitly, so the results don't depend on VITE_MAP_EMBED.
 */
const SERVICE = 'https://maps.example/embed/'

// Paths are compared with a slash added: "/embed" becomes "/embed/" and matches, "/embedded/"
// doesn't, and "/embed/../search" is first resolved to "/search".
test.each([
  ['https://maps.example/embed/v1/directions?key=1', true],
  ['https://maps.example/embed?pb=1', true],
  ['https://maps.example/embedded', false],
  ['https://maps.example/embed/../search', false],
  ['https://maps.example.evil.example/embed/v1', false],
  ['https://maps.example@evil.example/embed/v1', false],
  ['http://maps.example/embed/v1', false],
  ['javascript:alert(1)//https://maps.example/embed/', false],
  [null, false],
])('the map URL %j can be embedded: %s', (address, isAllowed) => {
  expect(isAllowedMapUrl(address, SERVICE)).toBe(isAllowed)
})

const ROUTE = { distance_miles: 6.4, duration_minutes: 18, duration_no_traffic_minutes: 12 }

// The delay "-3" is clamped to 0 and dropped from the summary. The 12 minutes from ROUTE count
// only for the mode DRIVE.
test.each([
  [{ mode: 'DRIVE', traffic_delay_minutes: 5 }, '6.4 mi · drive · 5 min traffic delay', 12],
  [{ mode: 'WALK', traffic_delay_minutes: '-3' }, '6.4 mi · walk', null],
  [{}, '6.4 mi', null],
])('a route with %j is summarized as %j', (facts, summary, minutesWithoutTraffic) => {
  expect(readTravelRoute({ ...ROUTE, ...facts })).toMatchObject({ summary, minutesWithoutTraffic })
})
