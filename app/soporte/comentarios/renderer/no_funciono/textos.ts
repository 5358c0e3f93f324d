// Lo que se pregunta y lo que sale: del control, sólo lo que la aplicación trae escrito.
import type { BotonFijo } from '../../comun/registros.ts';
import { LARGO_DE_PANTALLA } from '../../comun/reporte.ts';

const entreComillas = (nombre: string | null, sinNombre: string) =>
  nombre ? `“${nombre}”` : sinNombre;

export const pregunta = ({ nombre }: BotonFijo) => ({
  titulo: '¿No funcionó?',
  texto: `Le picaste tres veces a ${entreComillas(nombre, 'este botón')} y no cambió nada. Si es un error, repórtalo con un clic: sólo va el nombre del botón y dónde está, con las versiones de Varemo y de tu sistema; nunca datos de tus clientes.`,
  boton: 'Reportarlo',
});

export const texto = ({ nombre }: BotonFijo): string =>
  `¿No funcionó? Le picaron tres veces seguidas a ${entreComillas(nombre, 'un botón sin nombre fijo')} y no cambió nada en la pantalla.`;

/** Con muchas secciones abiertas se recortan ellas, y nunca qué botón fue. */
export function pantalla(descripcion: string, { id, dentro }: BotonFijo): string {
  const cual = `${id ? ` › botón ${id}` : ''}${dentro ? ` › dentro de ${dentro}` : ''}`;
  return descripcion.slice(0, LARGO_DE_PANTALLA - cual.length) + cual;
}

/** Por lo que se recuerda que ya se preguntó. */
export const llave = ({ id, nombre, dentro }: BotonFijo): string =>
  id ?? nombre ?? dentro ?? 'sin nombre';
