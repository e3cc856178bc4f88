import { describe, expect, it } from 'vitest';
import { createInjector } from '../testing/injector';
import { backendProviders } from '../testing/backend-http';
import { platformProviders } from '../testing/platform';
import { Files } from '../src/platform/files';
import { HttpFailure, NativeHttp } from '../src/platform/native-http';
import { createBackend } from './backend';
import { tokenFor } from './tokens';

describe("files, through the app's own HTTP service", () => {
  const backend = createBackend({ empty: true });
  const injector = createInjector([...platformProviders(), ...backendProviders(backend)]);
  const [http, files] = [injector.get(NativeHttp), injector.get(Files)];
  const headers = { Authorization: `Bearer ${tokenFor('rep.sfa')}` };
  const api = 'http://localhost/backends/api/api';

  it('takes an attachment, tells about it and gives it back', async () => {
    await files.writeText('photo', 'a shelf');
    const upload = () =>
      http.upload({
        url: `${api}/visits/v1/attachments`,
        path: 'photo',
        name: 'photo.png',
        type: 'image/png',
        headers,
        fields: { attachment_uuid: 'a1', attachment_type_id: '220053', attachment_meta: '[{"caption":"Shelf"}]' },
      });
    await upload();
    // The answer may be lost, so the same photo comes twice.
    await upload();
    expect(backend.data.rows('attachments')).toHaveLength(1);

    const body = { meta: '[{"caption":"Top shelf"}]' };
    await http.send({ method: 'PATCH', url: `${api}/attachments/a1`, headers, body });
    const { data } = await http.send({ method: 'GET', url: `${api}/attachments/a1`, headers });
    expect(JSON.parse(data).data).toMatchObject({ uuid: 'a1', type_id: 220053, meta: [{ caption: 'Top shelf' }] });
    await http.download({ url: `${api}/attachments/a1/download`, path: 'copy', headers });
    expect(await files.readText('copy')).toBe('a shelf');

    await http.send({ method: 'DELETE', url: `${api}/attachments/a1`, headers });
    const gone = http.download({ url: `${api}/attachments/a1/download`, path: 'copy', headers });
    await expect(gone).rejects.toMatchObject({ status: 404 });
  });

  it("takes a user's database", async () => {
    await files.writeText('rep.sqlite.zip', 'zipped');
    await http.upload({
      url: `${api}/application-crash-reports`,
      path: 'rep.sqlite.zip',
      name: 'rep.sqlite.zip',
      type: 'application/zip',
      headers,
      fields: { application: 'Pellix SFA', attachment_description: '', attachment_title: 'Broken' },
    });
    expect(backend.databaseUploads).toMatchObject([{ application: 'Pellix SFA', title: 'Broken' }]);
    expect(await backend.databaseUploads[0].file.text()).toBe('zipped');
  });

  it('fails like a device when the connection is lost', async () => {
    backend.faults.add({ kind: 'offline', times: 1 });
    const lost = http.send({ method: 'GET', url: `${api}/users`, headers });
    await expect(lost).rejects.toEqual(expect.any(HttpFailure));
    await expect(lost).rejects.toMatchObject({ status: -1 });
  });
});
