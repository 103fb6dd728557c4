import { leftover } from '@/request/leftovers'
import { isNumeric, recordWith } from '@/utils/shapes'

interface PhoneClashRecord {
  mobile: string
  input_mobile: string
  sms_code: string
}

/** Stored when a user wants a phone number that already has an account: one of the two accounts must be cancelled. */
export const phoneClash = leftover(
  'logoutInfo',
  recordWith<PhoneClashRecord>({ input_mobile: isNumeric, sms_code: isNumeric }),
)
