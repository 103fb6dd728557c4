import { leftover } from '@/request/leftovers'
import { isNumeric, recordWith } from '@/utils/shapes'

interface PhoneClashRecord {
  mobile: string
  input_mobile: string
  sms_code: string
}

/** Kept by the phone change when the new number has an account already. */
export const phoneClash = leftover(
  'logoutInfo',
  recordWith<PhoneClashRecord>({ input_mobile: isNumeric, sms_code: isNumeric }),
)
