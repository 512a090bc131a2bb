/** The store of export templates. While offline, the promise of a write stays pending. */
import {
  collection,
  deleteDoc,
  doc,
  getDocs,
  limit,
  query,
  setDoc,
  where,
  writeBatch,
} from 'firebase/firestore';
import { type Change, removeUndefined } from '#model/account/fields';
import { type ExportTemplate, readTemplate } from '#model/account/template';
import { getFirestoreDb, orDatabaseFailure } from './client';
import { readRecord } from './knowledge/references';

/** Writes the whole template, replacing any of the same id. */
export function addTemplate(userId: string, template: ExportTemplate): Promise<void> {
  return logFailure('Error adding template:', () => {
    const templates = templatesOf(userId);
    const reference = template.id ? doc(templates, template.id) : doc(templates);
    return setDoc(reference, removeUndefined(template));
  });
}

/** Some of a template's members. */
export type TemplateChange = Change<ExportTemplate> & Pick<ExportTemplate, 'id'>;

/** Merges the change into the template's document, and creates that if it is missing. Omitted fields are kept. */
export function updateTemplate(userId: string, template: TemplateChange): Promise<void> {
  return logFailure('Error updating template:', () => {
    if (!template.id) throw new Error('Template must have an ID to be updated.');
    return setDoc(doc(templatesOf(userId), template.id), removeUndefined(template), {
      merge: true,
    });
  });
}

export function deleteTemplate(userId: string, templateId: string): Promise<void> {
  return logFailure('Error deleting template:', () =>
    deleteDoc(doc(templatesOf(userId), templateId)),
  );
}

/** Moves the default in one batch, which fails as a whole if the template is gone. */
export async function setTemplateAsGlobalDefault(
  userId: string,
  templateId: string,
): Promise<void> {
  const templates = templatesOf(userId);
  const defaults = await getDocs(query(templates, where('isGlobalDefault', '==', true)));
  const batch = writeBatch(getFirestoreDb());
  for (const { id, ref } of defaults.docs)
    if (id !== templateId) batch.update(ref, { isGlobalDefault: false });
  batch.update(doc(templates, templateId), { isGlobalDefault: true });
  await batch.commit();
}

/** Returns the default template for this administrator's new users. */
export async function getGlobalDefaultTemplate(
  adminId: string,
): Promise<ExportTemplate | undefined> {
  const templates = templatesOf(adminId);
  try {
    const found = await getDocs(query(templates, where('isGlobalDefault', '==', true), limit(1)));
    const [first] = found.docs;
    return first && readRecord(first, readTemplate);
  } catch (error) {
    console.error('Error fetching global default template:', error);
    return undefined;
  }
}

function templatesOf(userId: string) {
  return collection(getFirestoreDb(), 'users', userId, 'templates');
}

async function logFailure(label: string, write: () => Promise<void>): Promise<void> {
  try {
    await orDatabaseFailure(write());
  } catch (error) {
    console.error(label, error);
    throw error;
  }
}
