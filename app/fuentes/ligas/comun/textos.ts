// Lo que se explica del OneDrive del despacho y cómo se registra su aplicación.
import type { CodigoDeMicrosoft } from './registros.ts';

export const LINEA =
  'Para las ligas a la fuente: cada una abre, en el navegador de cualquier compu, la copia que guarda el legajo de Varemo.';

export const COMO = [
  'La aplicación de Microsoft la registra una vez quien administra el Microsoft 365 del despacho, sólo para leer (el permiso Files.Read.All): de ahí salen los dos identificadores, que no son contraseñas y llegan solos a las demás compus del despacho. Varemo nunca escribe en tu OneDrive con ella; sólo pregunta la dirección de cada copia del legajo.',
  'Cada persona que hace papeles conecta su cuenta del despacho una vez, en su compu: Microsoft le pide un código en su página. El permiso se guarda en su compu y ningún asistente lo lee. Quien sólo revisa no conecta nada.',
  'En el legajo, lo que está en “Por aprobar” todavía no lo aprueba nadie: ahí se revisa, con sus fuentes, y al aprobarlo pasa todo a su rubro.',
];

/** Una etiqueta y su texto. */
export const COMPARTIR = [
  [
    'Con quien sólo revisa:',
    'en OneDrive, “Compartir” (“Share”) en la carpeta del equipo, “Personas específicas” (“Specific people”) y “Puede ver” (“Can view”). Puede ser de fuera de la organización.',
  ],
  [
    'Con quien hace papeles:',
    'igual, pero “Puede editar” (“Can edit”), porque su compu escribe el legajo en esa carpeta. Necesita una cuenta dentro de la organización: con un correo de fuera, sus papeles salen sólo en texto.',
  ],
] as const;

export const PASOS = [
  'Entra a https://entra.microsoft.com con una cuenta de la organización donde vive la carpeta del equipo. Basta el papel de Application Developer.',
  '“Entra ID” › “App registrations” › “New registration”: escribe un nombre (por ejemplo, Varemo), elige “Single tenant only” y pica “Register”.',
  '“Authentication” › “Advanced settings” › “Allow public client flows”: “Yes” y “Save”.',
  '“API permissions” › “Add a permission” › “Microsoft Graph” › “Delegated permissions” › Files.Read.All y “Add permissions”. Delegado no pide consentimiento de administrador.',
  'En “Overview” copia “Application (client) ID” y “Directory (tenant) ID”: son los dos datos que van en “Tu cuenta”, y no son contraseñas.',
  'Al conectar tu cuenta, no marques “Consent on behalf of your organization”: sólo le quita el “Aceptar” a los demás, y cada compu que hace papeles sigue poniendo su código.',
];

export const pasosParaCopiar = (): string =>
  [
    'Para registrar la aplicación de Varemo en el Microsoft 365 del despacho, sólo para leer:',
    ...PASOS.map((paso, i) => `${i + 1}. ${paso}`),
  ].join('\n');

export const AL_COMPARTIR = [
  'De fábrica puede salir “Anyone with the link”, con permiso de editar. Para cambiarlo: en el centro de administración de SharePoint, “Policies” › “Sharing” › “File and folder links”: “Specific people” y “View”.',
  'Sólo cambia lo que sale marcado al crear una liga nueva, no lo ya compartido. A quien va a hacer papeles se le cambia a mano a “Can edit”. Lo que sí quita accesos es bajar la barra de “External sharing”: ésa no se toca.',
];

export const textoCodigo = ({ minutos }: CodigoDeMicrosoft): string =>
  `Abre la página de Microsoft, escribe este código y entra con tu cuenta del despacho. Vence en ${minutos} ${minutos === 1 ? 'minuto' : 'minutos'}.`;
