import { serverNow } from './clock'

export const twoDigits = (value: number) => (value < 10 ? `0${value}` : `${value}`)

/** The days, hours, minutes and seconds of a countdown, with at least two digits each. */
export function countdownParts(seconds: number | string) {
  const s = Number(seconds)
  return {
    day: twoDigits(Math.floor(s / 86400)),
    hour: twoDigits(Math.floor((s % 86400) / 3600)),
    minute: twoDigits(Math.floor((s % 3600) / 60)),
    second: twoDigits(Math.floor(s % 60)),
  }
}

const units = [
  [365 * 86400, '年前'],
  [30 * 86400, '月前'],
  [7 * 86400, '周前'],
  [86400, '天前'],
  [3600, '小时前'],
  [60, '分钟前'],
] as const

/** Writes how long ago a moment was, like "3分钟前". `time` is this moment, in seconds since 1970. */
export function timeAgo(time: number): string {
  const age = serverNow() / 1000 - time
  const unit = units.find(([length]) => age >= length)
  return unit ? Math.floor(age / unit[0]) + unit[1] : '刚刚'
}

/**
 * Writes a duration that is given in seconds. Mode 1 writes "01:05", and from one hour on "01:02:05". Mode 2 leaves out
 * whole hours: "02分05秒" stands for 2 min 5 s, but also for 1 h 2 min 5 s.
 */
export function durationText(time: number | string, mode: 1 | 2 = 1): string {
  const s = Number(time)
  const hours = Math.floor(s / 3600)
  const rest = s - 3600 * hours
  const minutes = twoDigits(Math.floor(rest / 60))
  const seconds = twoDigits(rest % 60)
  if (mode === 2) return `${minutes}分${seconds}秒`
  return `${hours ? `${twoDigits(hours)}:` : ''}${minutes}:${seconds}`
}

/** Writes a duration in minutes and seconds, even if it is longer than an hour: "70分10秒". */
export function minutesText(time: number): string {
  return `${twoDigits(Math.floor(time / 60))}分${twoDigits(Math.floor(time % 60))}秒`
}

/** Writes a date in local time, in a format like "yyyy-MM-dd hh:mm:ss". All other characters stay as they are. */
export function formatDate(date: Date, format: string): string {
  const fields: Record<string, string> = {
    yyyy: String(date.getFullYear()),
    MM: twoDigits(date.getMonth() + 1),
    dd: twoDigits(date.getDate()),
    hh: twoDigits(date.getHours()),
    mm: twoDigits(date.getMinutes()),
    ss: twoDigits(date.getSeconds()),
  }
  return format.replace(/yyyy|MM|dd|hh|mm|ss/g, token => fields[token]!)
}

export const formatTime = (time: number, format = 'yyyy-MM-dd hh:mm:ss') =>
  formatDate(new Date(time * 1000), format)
