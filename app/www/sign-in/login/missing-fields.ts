import { CountryRecord } from '../../shell/phone-input/country.service';

/** What the person typed; the sign-in and the registration share it. */
export interface OwnerForm {
  first_name?: string;
  last_name?: string;
  email?: string;
  phone?: string;
  phone_details?: CountryRecord;
  password?: string;
}

export type FieldErrors = Partial<Record<keyof OwnerForm | 'kvkk', string>>;

/** The key of a message for each field that keeps the form from being sent. */
export function missingFields(form: OwnerForm, registration?: { kvkkAccepted: boolean }): FieldErrors {
  const errors: FieldErrors = {};
  if (registration) {
    if (isBlank(form.first_name)) errors.first_name = 'AUTH.REQUIRED_FIRST_NAME';
    if (isBlank(form.last_name)) errors.last_name = 'AUTH.REQUIRED_LAST_NAME';
    if (isBlank(form.phone)) errors.phone = 'AUTH.REQUIRED_PHONE';
    if (!registration.kvkkAccepted) errors.kvkk = 'AUTH.KVKK_REQUIRED';
  }
  if (isBlank(form.email)) errors.email = 'AUTH.REQUIRED_EMAIL';
  // Spaces are a password like any other.
  if (!form.password) errors.password = 'AUTH.REQUIRED_PASSWORD';
  return errors;
}

const isBlank = (text = ''): boolean => !text.trim();
