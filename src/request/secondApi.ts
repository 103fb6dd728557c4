import { settings } from '@/config/settings'
import { msg } from '@/runtime/feedback'
import { now } from '@/utils/clock'
import type { Refusal } from './api'
import { leadToRemedy, sender } from './blocked'
import { completePaging, type Fields, type Options, send } from './core'

export { secondApis } from './secondEndpoints'

interface SecondOptions extends Options {
  showRefusal?: boolean
  showSuccess?: boolean
}

type Failure = Refusal & { isRefusal: true }

/**
 * What `$second` returns. After a success: only the `data` of the server's response. After a refusal: the whole
 * response, with `isRefusal`. `undefined`: no response came, or the user has to sign in first.
 */
export type SecondAnswer<T> = (T & { isRefusal?: undefined }) | Failure | undefined

/** Sends a request to the older second server, which some features still use. The promise never rejects. */
export async function $second<T = any>(
  path = '',
  fields: Fields = {},
  options: SecondOptions = {},
  base: '/' | '/mobile/' = '/mobile/',
): Promise<SecondAnswer<T>> {
  const { quiet, showRefusal = !quiet, showSuccess = false } = options
  completePaging(fields)
  const from = sender()
  const body = await send(
    settings.secondHost + base + path,
    fields,
    {
      'Cache-Control': 'no-cache',
      ...(from.token === undefined ? {} : { WxToken: from.token }),
      currentTime: String(now()),
    },
    options,
  )
  switch (body?.code) {
    case 1:
      if (showSuccess) msg(body.msg)
      return body.data ?? {}
    case 0:
      if (showRefusal) msg(body.msg)
      break
    case 201:
    case 202:
    case 203:
    case 301:
      if (!quiet) leadToRemedy(body, from)
      if (body.code !== 301) return undefined
  }
  return body && { ...body, isRefusal: true }
}
