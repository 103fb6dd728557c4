import { leftover } from '@/request/leftovers'
import { isNumeric, recordWith } from '@/utils/shapes'

interface PhoneClashRecord {
  mobile: string
  input_mobile: string
  sms_code: string
}

/**
 * Stored when the phone number that the user wants to change to already has another account: this number
 * (`input_mobile`), its SMS code, and the current account's number. The next page reads them, and lets the user cancel
 * one of the two accounts.
 */
export const phoneClash = leftover(
  'logoutInfo',
  recordWith<PhoneClashRecord>({ input_mobile: isNumeric, sms_code: isNumeric }),
)
