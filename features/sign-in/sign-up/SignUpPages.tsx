import type { ComponentType } from 'react'
import { Navigate, useLocation } from 'react-router'
import { RegisterAccountTypePage } from './RegisterAccountTypePage'
import { RegisterAddressPage } from './RegisterAddressPage'
import { RegisterPhonePage } from './RegisterPhonePage'
import { RegisterPhoneVerificationPage } from './RegisterPhoneVerificationPage'
import {
  AcceptInvitePage,
  RegisterBusinessProfilePage,
  RegisterCompanyPage,
  RegisterEmailPage,
  RegisterPage,
  RegisterPersonalProfilePage,
  RegisterSuccessPage,
  RegisterWelcomePage,
} from './SignUpForms'

const pages: Record<string, ComponentType> = {
  '/accept-invite': AcceptInvitePage,
  '/register': RegisterPage,
  '/register/email': RegisterEmailPage,
  '/register/account-type': RegisterAccountTypePage,
  '/register/business-profile': RegisterBusinessProfilePage,
  '/register/personal-profile': RegisterPersonalProfilePage,
  '/register/company': RegisterCompanyPage,
  '/register/address': RegisterAddressPage,
  '/register/phone': RegisterPhonePage,
  '/register/phone-verification': RegisterPhoneVerificationPage,
  '/register/success': RegisterSuccessPage,
  '/register/welcome': RegisterWelcomePage,
}

/** All of a sign-up: its short forms load together. */
export function SignUpPages() {
  const Page = pages[useLocation().pathname.replace(/\/+$/, '')]
  return Page ? <Page /> : <Navigate to="/register" replace />
}
