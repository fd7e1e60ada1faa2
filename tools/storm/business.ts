import { DeskStatus, type Desk, type Fields, type Line, type Saloon } from '../../local-server/records.ts';
import { oneOf, type Random } from './weather.ts';

/** The server as it is, and the guests who order and pay by phone. */
export class Business {
  private readonly url: string;
  private readonly token: string;
  private readonly restId: string;

  private constructor(url: string, token: string, restId: string) {
    this.url = url;
    this.token = token;
    this.restId = restId;
  }

  static async open(url: string): Promise<Business> {
    const login = { email: 'owner@demo.test', password: 'demo1234' };
    const { data } = await ask(`${url}/auth/login`, login);
    const { access_token, rest_id } = data as Fields;
    return new Business(url, String(access_token), String(rest_id));
  }

  async rooms(): Promise<Saloon[]> {
    const list = (await this.ask(`/saloon/get_saloons?rest_id=${this.restId}`)) as Saloon[];
    return Promise.all(
      list.map(async ({ _id }) => (await this.ask(`/saloon/get?saloon_id=${_id}`)) as Saloon),
    );
  }

  /** A guest at one of these tables orders, or pays the whole check. */
  async guestActs(desks: readonly Desk[], random: Random): Promise<void> {
    const desk = oneOf(desks, random);
    if (isTaken(desk) && random() < 0.5) {
      await this.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 1 } });
    } else {
      const line = { _id: 'tea', unique_id: String(random()), name: 'Çay', count: 1, price: 25, kdv: 10 };
      await this.ask('/order/items', { desk_id: desk._id, items: [line] });
    }
  }

  /** Nobody has a table open when the tills begin. */
  async resetLocks(): Promise<void> {
    for (const room of await this.rooms())
      for (const desk of room.desks.filter(({ status }) => status === DeskStatus.held)) {
        const { _id, name, temp } = desk;
        const status = isTaken(desk) ? DeskStatus.ordered : DeskStatus.free;
        await this.ask('/table/save', {
          saloon_id: room._id,
          table: { _id, name, temp, status, locked_by: null },
        });
      }
  }

  private async ask(path: string, body?: object): Promise<unknown> {
    return (await ask(this.url + path, body, this.token))['data'];
  }
}

export const isTaken = ({ adisyon }: Desk): boolean =>
  adisyon?.items.some((line: Line) => !line['canceled'] && !line['deleted'] && !line['is_paid']) ?? false;

async function ask(url: string, body?: object, token = ''): Promise<Fields> {
  const request = {
    method: body ? 'POST' : 'GET',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: body && JSON.stringify(body),
  };
  // A computer that is short of breath now and then answers nobody in time, not even itself.
  const answer = await fetch(url, request).catch(() => fetch(url, request));
  return (await answer.json()) as Fields;
}
