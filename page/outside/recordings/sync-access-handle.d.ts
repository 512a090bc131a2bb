/** Only workers have it, and TypeScript's types for pages leave it out. */
interface FileSystemSyncAccessHandle {
  write(data: ArrayBuffer, options: { readonly at: number }): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}

interface FileSystemFileHandle {
  createSyncAccessHandle(): Promise<FileSystemSyncAccessHandle>;
}
