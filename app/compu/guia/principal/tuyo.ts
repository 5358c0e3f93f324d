// Lo que se anota de «Lo tuyo»: la persona picó el botón de un paso, lo saltó o hizo lo que enseña.
import type { PasosDeSuPapel, PrimerosPasos } from '../../entrada/comun/registro.ts';
import { esPasoDe } from '../comun/catalogo.ts';
import type { Parte } from '../comun/estado.ts';
import type { MarcaDeParte, MarcasDeGuia } from '../comun/puente.ts';

const ahora = () => new Date().toISOString();

function conMarca(
  parte: Parte,
  antes: PasosDeSuPapel | undefined,
  { visto, saltar, cerrar }: MarcaDeParte,
): PasosDeSuPapel {
  const cual = [visto, saltar].find(id => esPasoDe(parte, id));
  const marca = cual === visto ? ('visto' as const) : ('saltado' as const);
  return {
    ...antes,
    desde: antes?.desde ?? ahora(),
    ...(cual && { pasos: { ...antes?.pasos, [cual]: marca } }),
    ...(cerrar && { cerrado: ahora() }),
  };
}

/** `juntos` cierra los dos, que se veían en una sola tarjeta. */
export function conSusMarcas(
  antes: PrimerosPasos,
  { socio, encargado, juntos }: MarcasDeGuia,
): PrimerosPasos {
  const [delSocio, delEncargado] = [socio ?? juntos, encargado ?? juntos];
  return {
    ...antes,
    ...(delSocio && { socio: conMarca('socio', antes.socio, delSocio) }),
    ...(delEncargado && { encargado: conMarca('encargado', antes.encargado, delEncargado) }),
  };
}

const salioBien = (dicho: Dicho) => dicho?.ok === true;

// biome-ignore lint/suspicious/noExplicitAny: cada petición tiene su firma, que no cambia
type Dicho = any;

/** Dónde se hace de verdad lo que enseña cada paso del encargado: contesta cuál cumplió, si alguno. */
const SE_HACE_EN: Readonly<Record<string, (pedido: Dicho, dicho: Dicho) => string | false>> = {
  rutinaCorrio: pedido => pedido?.boton === true && 'nuevo',
  responderPendiente: (_, dicho) => salioBien(dicho) && 'pendientes',
  resolverApartado: (_, dicho) => salioBien(dicho) && 'pendientes',
  aprobarPapel: (_, dicho) => salioBien(dicho) && 'revisar',
  correoCopiado: (_, dicho) => salioBien(dicho) && 'correo',
  contraHoja: (_, dicho) => dicho !== null && 'contra',
  aprobarReparto: (_, dicho) => salioBien(dicho) && 'reparto',
  // Lo que se contesta desde aquí a otra compu de la auditoría.
  responderEquipo: ({ clase, eleccion }, dicho) =>
    salioBien(dicho) &&
    (clase === 'pendiente' ? 'pendientes' : eleccion === 'aprobar' && 'revisar'),
};

/** Las mismas respuestas; las que cumplen un paso lo anotan al salir bien. */
export function queCumplen<R extends object>(
  respuestas: R,
  pasoHecho: (parte: Parte, id: string) => unknown,
): R {
  const nuevas: Record<string, Dicho> = { ...respuestas };
  for (const [nombre, cual] of Object.entries(SE_HACE_EN)) {
    const contestar = nuevas[nombre];
    if (!contestar) continue;
    nuevas[nombre] = async (...args: unknown[]) => {
      const dicho = await contestar(...args);
      const id = cual(args[0], dicho);
      if (id) void pasoHecho('encargado', id);
      return dicho;
    };
  }
  return nuevas as R;
}
