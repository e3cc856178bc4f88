import { expect, type APIRequestContext } from '@playwright/test';

type Row = Record<string, unknown> & { id: number; uuid: string };

/** What a colleague does on the server meanwhile. All journeys share it: each changes only rows that it has added. */
export class Server {
  constructor(private readonly request: APIRequestContext) {}

  async add(table: string, values: object): Promise<Row> {
    const answer = await this.request.post(`/backends/control/rows/${table}`, { data: values });
    if (!answer.ok()) throw new Error(await answer.text());
    return answer.json();
  }

  async change(table: string, uuid: string, values: object): Promise<void> {
    await this.request.patch(`/backends/control/rows/${table}/${uuid}`, { data: values });
  }

  async row(table: string, uuid: string): Promise<Row> {
    return (await this.request.get(`/backends/control/rows/${table}/${uuid}`)).json();
  }

  /** The rows with these values that are not deleted. */
  async rows(table: string, values: Record<string, string | number>): Promise<Row[]> {
    return (await this.request.get(`/backends/control/rows/${table}`, { params: values })).json();
  }

  /** Times are stored in whole seconds. What follows is later than all that was written before, here or there. */
  async nextSecond(): Promise<void> {
    const now = async () => (await (await this.request.get('/backends/control')).json()).now;
    const before = await now();
    await expect.poll(now).not.toBe(before);
  }
}
