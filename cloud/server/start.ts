import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CALLBACK_PATH } from '#model/account/single-sign-on';
import rulesText from '../firestore.rules';
import fileRulesText from '../storage.rules';
import { customClaims, type CustomClaims } from './accounts/custom-claims';
import { outbox } from './accounts/mail';
import { AccountRequests } from './accounts/requests';
import { handleAccounts, linkPath } from './accounts/service';
import { AccountStore } from './accounts/store';
import { Tokens } from './accounts/tokens';
import { startAiService } from './ai/service';
import { openDatabase } from './database';
import { documentService } from './documents/service';
import { functionsService } from './functions/service';
import { listen } from './http';
import { listenOnKeptPort } from './kept-port';
import { installationKey } from './keys';
import { FileRules } from './rules/file-rules';
import { parseRules } from './rules/parse';
import type { Log } from './service-error';
import { storageService } from './storage/service';
import { FileStore } from './storage/store';

interface CloudPorts {
  readonly auth: number;
  readonly firestore: number;
}

export interface CloudOptions {
  /** Where accounts, documents, files and emails are stored. No other process may use it at the same time. */
  readonly folder: string;
  /** Defaults to free ports. */
  readonly ports?: Partial<CloudPorts>;
  readonly log: Log;
  /** Called with the link of each email, since no email is actually sent. */
  readonly openMail?: (link: string) => void;
  /** The path of the AI service's built worker script. Without it that service is not started. */
  readonly aiReaderScript?: string;
}

/** What a page needs to know to use this cloud. */
export interface CloudConfiguration {
  readonly cloud: {
    readonly apiKey: string;
    readonly authDomain: string;
    readonly projectId: string;
    readonly storageBucket: string;
  };
  /** `storage` and `functions` are absent while another program has their port. */
  readonly embedded: CloudPorts & {
    readonly ai?: number;
    readonly storage?: number;
    readonly functions?: number;
  };
  readonly sealingKey: string;
}

export interface Cloud {
  readonly configuration: CloudConfiguration;
  close(): Promise<void>;
}

const project = 'veldo-embedded';
/** The only database; a real project uses the same name. */
const databaseName = 'veldo';
const bucket = project;

/** Starts a local cloud that is compatible with the clients of a real project. */
export async function startCloud({
  folder,
  ports,
  log,
  openMail,
  aiReaderScript,
}: CloudOptions): Promise<Cloud> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const database = await openDatabase(join(folder, 'cloud.sqlite'));
  const claimsOf = (uid: string): CustomClaims | undefined =>
    customClaims(uid, documents.store.read(`users/${uid}`));
  const tokens = new Tokens(installationKey(database, 'tokens'), project, claimsOf);
  // The client persists sessions under the API key, so it must never change.
  const apiKey = installationKey(database, 'api').toString('base64url');
  const rules = parseRules(rulesText, 'firestore.rules');
  const documents = documentService(database, project, databaseName, tokens, rules, log);
  const accountStore = new AccountStore(database);
  const accounts = new AccountRequests(
    accountStore,
    tokens,
    outbox(join(folder, 'outbox.jsonl'), openMail),
    (code) => `http://127.0.0.1:${authPort.port}${linkPath}?oobCode=${code}`,
  );
  const files = storageService(
    new FileStore(database, join(folder, 'files')),
    bucket,
    tokens,
    new FileRules(parseRules(fileRulesText, 'storage.rules'), bucket),
  );
  const storage = await listenOnKeptPort(database, 'storage', files, log);
  const callables = functionsService(project, {
    database,
    documents: documents.store,
    accounts: accountStore,
    tokens,
  });
  const functions = await listenOnKeptPort(database, 'functions', callables, log, {
    formPath: CALLBACK_PATH,
  });
  const authPort = await listen(
    ports?.auth ?? 0,
    (incoming) => handleAccounts(accounts, tokens, apiKey, incoming),
    log,
  );
  const documentPort = await listen(ports?.firestore ?? 0, documents.handle, log);
  const ai = aiReaderScript ? await startAiService(tokens, aiReaderScript, log) : undefined;
  // This file lets the machine's owner bypass the access rules.
  const owner = {
    auth: authPort.port,
    firestore: documentPort.port,
    project,
    token: tokens.ownerToken,
  };
  writeFileSync(join(folder, 'owner.json'), JSON.stringify(owner), { mode: 0o600 });
  return {
    configuration: {
      cloud: { apiKey, authDomain: 'localhost', projectId: project, storageBucket: bucket },
      embedded: {
        auth: authPort.port,
        firestore: documentPort.port,
        ai: ai?.port,
        storage: storage?.port,
        functions: functions?.port,
      },
      sealingKey: installationKey(database, 'sealing').toString('base64'),
    },
    async close() {
      documents.close();
      await Promise.all(
        [authPort, documentPort, ai, storage, functions].map(async (server) => server?.close()),
      );
      database.close();
    },
  };
}
