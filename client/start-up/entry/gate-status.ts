// The login gate's status line, which the start-up writes until the login module has loaded.

export function setEntryLoginStatus(message: string, isError = false): void {
  const line = document.getElementById('loginCardStatus');
  if (!line) return;
  line.textContent = message;
  line.classList.toggle('error-text', isError);
  line.classList.toggle('login-card-status-loading', !isError);
}
