/*
 * Answers the addresses for tutorials and help with fixed content. Both player addresses return
 * the same small page, which in turn loads the video from the third address.
 */
import { POSTER } from '../../company/photo.ts'
import { VIDEO } from '../../company/video.ts'
import { createRedirect } from '../../http/page.ts'
import { createMediaResponse } from '../../world/media.ts'
import type { World } from '../../world/world.ts'

/**
 * Serves the tutorial videos, which come from another host in the real service. Here, they all show
 * the same sample video.
 */
export default function help(world: World) {
  // The video's id is never read, so any id plays the sample.
  world.on('GET /embed/:video', renderTutorialPlayerPage)
  world.on('GET /mobile/tutorial-player.html', renderTutorialPlayerPage)
  world.on('GET /videos/tutorial.webm', ({ request }) => createMediaResponse(VIDEO, request))
  world.on('GET /vi/:video/mqdefault.jpg', () => {
    return new Response(POSTER, { headers: { 'Content-Type': 'image/jpeg' } })
  })
  // Help is a panel of the app, so the old address only redirects to it.
  world.on('GET /help', () => createRedirect('/v2/chat?openHelp=1'))
}

/**
 * The player is muted because browsers commonly block autoplay with sound.
 */
function renderTutorialPlayerPage(): Response {
  const style =
    'html, body { height: 100%; margin: 0; background: #000 } video { width: 100%; height: 100% }'
  return new Response(
    `<!doctype html><html lang="en"><meta charset="utf-8"><title>Tutorial</title><style>${style}</style>` +
      '<video src="/videos/tutorial.webm" controls autoplay muted loop></video></html>',
    { headers: { 'Content-Type': 'text/html; charset=utf-8' } },
  )
}
