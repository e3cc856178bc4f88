import { inject, Injectable } from '@angular/core';
import { address, type Address } from '../../core/address';
import { Files } from '../../platform/files';
import { NativeHttp, type HttpFailure } from '../../platform/native-http';
import { AccessTokenStore } from '../../session/access-token';
import { RemoteApi, unreadable, type RemoteRow } from '../remote-api.service';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
/** How the page of a public network and the back end's record of an error begin: both may come with status 200. */
const NO_FILE = /^\s*(<!doctype html|<html|\{)/i;
const HEAD = 256;

export interface Upload {
  /** Resource and uuid of the record that the file belongs to. */
  route: string;
  record: string;
  /** Name of a file in the data directory. */
  file: string;
  fields: Record<string, unknown>;
}

/** An attachment's uuid on the back end. It comes from outside and becomes part of addresses and file names. */
export function checkKey(key: string): string {
  if (!UUID.test(key)) throw new Error(`Not the key of an attachment: "${key}"`);
  return key;
}

/** Moves the files of attachments between the data directory and the back end. */
@Injectable({ providedIn: 'root' })
export class AttachmentTransfer {
  private readonly api = inject(RemoteApi);
  private readonly files = inject(Files);
  private readonly http = inject(NativeHttp);
  private readonly token = inject(AccessTokenStore);

  url(key: string): Address {
    return this.api.url('attachments', checkKey(key));
  }

  /** What the back end has of an attachment, by the uuid here; it may have given it another one. */
  async find(uuid: string): Promise<(RemoteRow & { uuid: string }) | null> {
    const url = this.url(uuid);
    try {
      const { text } = await this.api.page(url, {});
      return attachmentOf(text, url);
    } catch (error) {
      if ((error as HttpFailure).status === 404) return null;
      throw error;
    }
  }

  async upload({ route, record, file, fields }: Upload): Promise<void> {
    const sent = this.http.upload({
      url: this.api.url(route, record, 'attachments'),
      path: file,
      name: file,
      type: file.toLowerCase().endsWith('png') ? 'image/png' : 'image/jpg',
      fields: Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value ?? '')])),
      headers: await this.token.authorization(),
    });
    await sent.catch(async (failure: HttpFailure) => {
      throw await this.api.explain(failure);
    });
  }

  /** Resolves to the name of the new file in the data directory. */
  async download(key: string): Promise<string> {
    const url = address(this.url(key), 'download');
    const name = `${key}_${Math.random().toString(36).slice(2)}`;
    await this.http.download({ url, path: name, headers: await this.token.authorization() });
    const file = await this.files.read(name);
    if (file.size && !NO_FILE.test(await file.slice(0, HEAD).text())) return name;
    await this.files.remove(name).catch(() => undefined);
    throw unreadable(url);
  }
}

function attachmentOf(text: string, url: string): RemoteRow & { uuid: string } {
  try {
    const answer = JSON.parse(text) as { data?: RemoteRow } | null;
    const row = (answer?.data ?? answer) as (RemoteRow & { uuid: string }) | null;
    if (row && UUID.test(String(row.uuid))) return row;
  } catch {
    // No JSON: that is reported below, like an answer without a row.
  }
  throw unreadable(url);
}
