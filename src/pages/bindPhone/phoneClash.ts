import { leftover } from '@/request/leftovers'
import { isNumeric, recordWith } from '@/utils/shapes'

interface PhoneClashRecord {
  mobile: string
  input_mobile: string
  sms_code: string
}

/** Stored for the page that cancels one of two accounts, if the user's new phone number already has an account. */
export const phoneClash = leftover(
  'logoutInfo',
  recordWith<PhoneClashRecord>({ input_mobile: isNumeric, sms_code: isNumeric }),
)
