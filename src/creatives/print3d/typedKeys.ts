/** How the next concept image should look. */
export const DIRECTION = 'qv_creative_cad_direction_'
