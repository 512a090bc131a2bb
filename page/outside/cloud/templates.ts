import { collection, getDocs, limit, query, where } from 'firebase/firestore';
import type { ExportTemplate } from '#model/account/template';
import { getFirestoreDb } from './client';

/** Returns the default template for this administrator's new users. */
export async function getGlobalDefaultTemplate(
  adminId: string,
): Promise<ExportTemplate | undefined> {
  const templates = collection(getFirestoreDb(), 'users', adminId, 'templates');
  try {
    const found = await getDocs(query(templates, where('isGlobalDefault', '==', true), limit(1)));
    const [first] = found.docs;
    return first && ({ ...first.data(), id: first.id } as ExportTemplate);
  } catch (error) {
    console.error('Error fetching global default template:', error);
    return undefined;
  }
}
