import { refuse, type World } from '../../world/world.ts'

/**
 * Endpoints for the user's cloud drive. The service can only access the files that the user has
 * selected for it.
 */
export default function drive(world: World) {
  let token = ''

  world.on('POST /api/drive/refresh-gis-token', ({ json }) => {
    token = json<{ gis_token: string }>().gis_token ?? ''
    if (!token) throw refuse(422, 'The token is missing.')
  })
  world.on('POST /api/drive/register-files', ({ json }) => {
    const { files = [], gis_token } = json<{ files: unknown[]; gis_token: string }>()
    if (!gis_token || gis_token !== token) throw refuse(403, 'Renew the access first.')
    return { success: true, registered: files.length }
  })
}
