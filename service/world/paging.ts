/**
 * Returns the page of a list that a request asks for with `page` and `per_page`. `pagination`
 * contains the fields that all panels need together, because each panel reads different ones.
 */
export function paginate<Row>(list: Row[], query: URLSearchParams, defaultSize: number) {
  const per_page = Number(query.get('per_page')) || defaultSize
  const page = Math.max(1, Number(query.get('page')) || 1)
  const startIndex = (page - 1) * per_page
  const rows = list.slice(startIndex, startIndex + per_page)
  const last_page = Math.max(1, Math.ceil(list.length / per_page))
  const has_more = page < last_page
  const pagination = {
    page,
    current_page: page,
    per_page,
    total: list.length,
    last_page,
    has_more,
    next_page: has_more ? page + 1 : null,
    first_item: rows.length > 0 ? startIndex + 1 : 0,
    last_item: startIndex + rows.length,
  }
  return { rows, pagination }
}
