/** Hands a file to the user where the device has no service for it: the browser saves it. */
export function saveAs(address: string, name: string): void {
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
}
