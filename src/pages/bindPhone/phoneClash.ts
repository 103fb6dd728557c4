import { leftover } from '@/request/leftovers'
import { isNumeric, recordWith } from '@/utils/shapes'

interface PhoneClashRecord {
  mobile: string
  input_mobile: string
  sms_code: string
}

/**
 * Two phone numbers and an SMS code, stored when the number that the user wants to bind already has an account. The
 * next page reads them, and lets the user cancel one of the two accounts.
 */
export const phoneClash = leftover(
  'logoutInfo',
  recordWith<PhoneClashRecord>({ input_mobile: isNumeric, sms_code: isNumeric }),
)
