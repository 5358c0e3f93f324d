// Las únicas páginas de afuera que abre la revisión de la compu.
import { varemo } from '../../../../package.json';

export const DESCARGA: string = varemo.descarga;
export const MICROSOFT =
  'https://support.microsoft.com/es-mx/windows/enable-virtualization-on-windows-c5578302-6e43-4b4b-a449-8ced115f58e1';

export const DE_MARCA = {
  acer: 'https://community.acer.com/en/kb/articles/14750',
  asusAmd: 'https://www.asus.com/support/faq/1043992/',
  asusLaptop: 'https://www.asus.com/support/faq/1043181/',
  asusEscritorio: 'https://www.asus.com/support/faq/1043786/',
  dell: 'https://www.dell.com/support/kbdoc/000195978/',
  hp: 'https://support.hp.com/us-en/document/ish_5637142-5637191-16',
  lenovo: 'https://support.lenovo.com/solutions/ht500006',
} as const;

export const LIGAS: readonly string[] = [
  DESCARGA,
  'https://www.python.org/downloads/macos/',
  MICROSOFT,
  ...Object.values(DE_MARCA),
];

/** Lo que un antivirus debe dejar pasar sin abrir. */
export const SITIOS: readonly string[] = ['claude.ai', 'anthropic.com', DESCARGA.split('/')[2]!];
