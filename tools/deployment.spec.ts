/*
 * Gives readDeployment JSON text and checks both sides of it: addresses that it tidies by their
 * kind, and mistakes that it refuses with a message naming the cause.
 */
import { expect, it } from 'vitest';
import { readDeployment } from './deployment.ts';

// The outcome depends on the kind: apiUrl loses its last slash, campusApiBase gains one after
// /api, and /privacy/ stays as it is.
it('takes addresses as browsers copy them', () =>
  expect(
    readDeployment(
      JSON.stringify({
        apiUrl: 'https://api.example.com/',
        publicWebUrl: ' https://till.example.com ',
        campusApiBase: 'https://campus.example.com/api',
        privacyNoticeUrl: '/privacy/',
      }),
    ),
  ).toEqual({
    apiUrl: 'https://api.example.com',
    publicWebUrl: 'https://till.example.com',
    campusApiBase: 'https://campus.example.com/api/',
    privacyNoticeUrl: '/privacy/',
  }));

it.each([
  ['a name that nobody knows', '{"apiURL":"https://api.example.com"}', /"apiURL"/],
  ['an address without its beginning', '{"apiUrl":"api.example.com"}', /apiUrl "api\.example\.com"/],
  ['an address without its slashes', '{"apiUrl":"https:api.example.com"}', /apiUrl/],
  ['an address of another kind', '{"apiUrl":"ftp://api.example.com"}', /apiUrl/],
  ['an empty address', '{"apiUrl":""}', /apiUrl/],
  ['quotes that a shell has eaten', '{apiUrl:https://api.example.com}', /no JSON/],
  ['no object', '[]', /has to be an object/],
])('refuses %s in one line', (_, json, reason) => {
  expect(() => readDeployment(json)).toThrow(reason);
  // The call throws here too; this passes because its message holds no line break.
  expect(() => readDeployment(json)).not.toThrow(/\n/);
});
