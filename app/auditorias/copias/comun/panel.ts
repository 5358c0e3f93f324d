// Lo que el panel enseña de las copias de las carpetas.
import type { CopiaInicial } from './fondo.ts';
import type { SinPermiso } from './registros.ts';

export interface DeLasCopias {
  /** La primera copia de la carpeta del cliente, mientras no acaba. */
  copiaInicial: CopiaInicial | null;
  /** La carpeta del cliente es una copia que alguien bajó: no se pone al día sola. */
  copiaCliente: boolean | null;
  /** Las carpetas que la Mac no deja leer. */
  permisos: SinPermiso[] | null;
}
