import { Hono } from 'hono';
import { environment } from '../src/core/environment';
import { answerAttachments } from './answer-attachments';
import { appLog } from './app-log';
import { approvalCalls } from './approval-calls';
import { attachmentDownloads, attachments, type AttachmentFiles } from './attachments';
import { availableSurveys } from './available-surveys';
import type { Backend, BackendOptions } from './backend-parts';
import { cases } from './cases';
import { BackendClock } from './clock';
import { control } from './control';
import { accountPage } from './crm-page';
import { BackendData } from './data';
import { databaseUploads } from './database-uploads';
import { documents } from './documents';
import { Faults } from './faults';
import { latestVersion } from './latest-version';
import { login } from './login';
import { mapService } from './map-service';
import { officeViewer } from './office-viewer';
import { orderCalls } from './order-calls';
import { paintCatalogue } from './paint-catalogue';
import { Refusal } from './refusal';
import { reportCalls, reportFiles, reportGenerator } from './reports';
import { resources } from './resources';
import { seed } from './seed/seed';
import { signedIn, type SignedIn } from './signed-in';
import { caseLists, standardLists } from './standard-lists';
import { visitPlanDashboard } from './visit-plan-dashboard';
import { visitUpserts } from './visit-upserts';
import { whoAmI } from './who-am-i';

export type { Backend };

export function createBackend(options: BackendOptions = {}): Backend {
  const clock = new BackendClock(options.now);
  const data = new BackendData(clock);
  seed(data, clock, options);
  const app = new Hono();
  const backend: Backend = {
    data,
    clock,
    faults: new Faults(),
    refused: new Set(),
    log: [],
    databaseUploads: [],
    reportSeconds: 4,
    latestVersion: environment.appVersion,
    fetch: async (request) => {
      const answer = async (sent = request) => app.fetch(sent);
      return isControl(request) ? answer() : backend.faults.answer(request, answer);
    },
  };

  app.use(async (c, next) => {
    await next();
    c.res.headers.set('Date', new Date(clock.now()).toUTCString());
  });
  app.route('/backends/auth', login(data));
  app.route('/backends/crm', accountPage(data));
  app.route('/backends/distribution', latestVersion(backend));
  app.route('/backends/catalogue', paintCatalogue(data));
  app.route('/backends/repgen', reportGenerator(backend));
  app.route('/backends/map', mapService());
  app.route('/backends/office', officeViewer());
  app.route('/backends/control', control(backend));
  const files: AttachmentFiles = new Map();
  app.route('/backends/api/api', attachmentDownloads(data, files));
  app.route('/backends/api/api', documents(data));
  app.route('/backends/api/api', reportFiles());

  const own = new Hono<SignedIn>().use(signedIn(data));
  own.route('/api/api', whoAmI());
  own.route('/api/api', standardLists());
  own.route('/api/api', attachments(data, files));
  own.route('/api/api', databaseUploads(backend));
  own.route('/api/api', approvalCalls(backend));
  own.route('/api/api', orderCalls(backend));
  own.route('/api/api', visitUpserts(backend));
  own.route('/api/api', visitPlanDashboard(data));
  own.route('/api/api', availableSurveys(data));
  own.route('/api/api', answerAttachments(data));
  own.route('/api/api', reportCalls(backend));
  own.route('/api/api', resources(backend));
  own.route('/cases/cmapi', cases(data));
  own.route('/lists/api/v1', caseLists());
  own.route('/log', appLog(backend));
  app.route('/backends', own);

  app.notFound((c) => c.json({ message: 'There is nothing here.' }, 404));
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json({ message: error.message }, error.status);
    console.error(error);
    return c.json({ message: 'The back end failed.' }, 500);
  });
  return backend;
}

const isControl = (request: Request) => new URL(request.url).pathname.startsWith('/backends/control');
