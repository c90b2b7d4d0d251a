// The way to the phone's card library is shown only where there is one. The shell may report it late.
import { supportsManagedLoginCardImport } from '../files/phone-library.ts';

export function followLibraryAvailability(): void {
  refreshManagedLoginCardAvailability();
  window.addEventListener('capacitorNativeReady', refreshManagedLoginCardAvailability);
  for (const event of ['capacitorNativeReady', 'resume', 'visibilitychange'])
    document.addEventListener(event, refreshManagedLoginCardAvailability);
}

function refreshManagedLoginCardAvailability(): void {
  const isAvailable = supportsManagedLoginCardImport();
  document.getElementById('loginCardManagedReadBtn')?.toggleAttribute('hidden', !isAvailable);
  if (!isAvailable) document.getElementById('loginCardLibraryModal')?.setAttribute('hidden', '');
}
