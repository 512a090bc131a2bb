import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import rulesText from '../firestore.rules';
import { outbox } from './accounts/mail';
import { AccountRequests } from './accounts/requests';
import { handleAccounts, linkPath } from './accounts/service';
import { AccountStore } from './accounts/store';
import { Tokens } from './accounts/tokens';
import { openDatabase } from './database';
import { documentService } from './documents/service';
import { listen } from './http';
import { installationKey } from './keys';
import type { Log } from './refusal';
import { parseRules } from './rules/parse';

interface CloudPorts {
  readonly auth: number;
  readonly firestore: number;
}

export interface CloudOptions {
  /** Where accounts, documents and mails are kept. No other process may use it at the same time. */
  readonly folder: string;
  /** Free ports unless given. */
  readonly ports?: Partial<CloudPorts>;
  readonly log: Log;
  /** Is given the link of each mail, which nobody else delivers. */
  readonly openMail?: (link: string) => void;
}

/** What a page needs to know to use this cloud. */
export interface CloudConfiguration {
  readonly cloud: {
    readonly apiKey: string;
    readonly authDomain: string;
    readonly projectId: string;
  };
  readonly embedded: CloudPorts;
  readonly sealingKey: string;
}

export interface Cloud {
  readonly configuration: CloudConfiguration;
  close(): Promise<void>;
}

const project = 'veldo-embedded';
/** The one database, which a real project has under the same name. */
const databaseName = 'veldo';

/** Starts a cloud on this machine that speaks to the same clients as a real project. */
export async function startCloud({ folder, ports, log, openMail }: CloudOptions): Promise<Cloud> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const database = await openDatabase(join(folder, 'cloud.sqlite'));
  const tokens = new Tokens(installationKey(database, 'tokens'), project);
  const rules = parseRules(rulesText, 'firestore.rules');
  const documents = documentService(database, project, databaseName, tokens, rules, log);
  const accounts = new AccountRequests(
    new AccountStore(database),
    tokens,
    outbox(join(folder, 'outbox.jsonl'), openMail),
    (code) => `http://127.0.0.1:${authPort.port}${linkPath}?oobCode=${code}`,
  );
  const authPort = await listen(
    ports?.auth ?? 0,
    (incoming) => handleAccounts(accounts, tokens, incoming),
    log,
  );
  const documentPort = await listen(ports?.firestore ?? 0, documents.handle, log);
  // With this file the owner of the machine can change what the access rules keep from everybody.
  const owner = {
    auth: authPort.port,
    firestore: documentPort.port,
    project,
    token: tokens.ownerToken,
  };
  writeFileSync(join(folder, 'owner.json'), JSON.stringify(owner), { mode: 0o600 });
  return {
    configuration: {
      // The client keeps a sign-in under the API key, which therefore never changes.
      cloud: { apiKey: 'embedded', authDomain: 'localhost', projectId: project },
      embedded: { auth: authPort.port, firestore: documentPort.port },
      sealingKey: installationKey(database, 'sealing').toString('base64'),
    },
    async close() {
      documents.close();
      await Promise.all([authPort.close(), documentPort.close()]);
      database.close();
    },
  };
}
