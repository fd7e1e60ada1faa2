/*
 * Checks a till's question, returns an empty answer at once, and announces the manager's decision
 * later under the same ref_code, by which the till can match the two.
 */
import type { BusinessCall, Routes } from '../calls.ts';
import { Refusal } from '../refusal.ts';

const questions = ['iptal', 'ikram', 'iskonto', 'cari', 'pavo_iptal'];

/** Where the managers of a business answer what its tills ask. */
export const backOffice: Routes<BusinessCall> = {
  'POST /mvoss/confirm': ({ server, body, announce }) => {
    const { ref_code, type, email, reason } = body;
    if (!ref_code) throw new Refusal('ref_code is required');
    if (!questions.includes(String(type))) throw new Refusal(`type must be one of: ${questions.join(', ')}`);
    const { answer, delayMs, message } = server.state.manager;
    server.say(`${email} is asked about "${type}" (${reason}) and says ${answer}`);
    const tell = () => announce('mvoss_confirm_result', { ref_code, approved: answer === 'yes', message });
    // With the answer "nothing" no result is announced; unref keeps a waiting timer from holding
    // the process open.
    if (answer !== 'nothing') setTimeout(tell, delayMs).unref();
    return {};
  },
};
