// La nota con que alguien aprobó un papel le toca a su asistente. Si la aplicación murió antes de decírsela,
// sale al volver a abrir esa auditoría.
import { leer } from '../../../asistente/chat/comun/juntas.ts';
import { juntarEn } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import type { Conversacion } from '../../../asistente/sesiones/comun/registros.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';

const UNA_SEMANA = 7 * 86_400_000;

/** Lo platicado al abrir, mientras falta saber qué papeles hay. */
let alAbrir: { trabajo: Trabajo; cuando: number; desde: number; dicho: string } | null = null;

/** Cada nota se le dice una vez; la de quien aprueba después la misma versión es otra. */
export const idDeNota = (corrida: unknown, visible = ''): string =>
  `aprobacion-${corrida}-${visible}`;

function falta(papel: Papel, cuando: number, desde: number, dicho: string): boolean {
  const { nombre, aprobacion, primera_firma } = papel;
  const { nota, fecha, a_distancia } = aprobacion ?? primera_firma ?? {};
  const aprobo = Date.parse(String(fecha));
  return (
    Boolean(nota) &&
    !a_distancia &&
    aprobo < cuando &&
    aprobo > desde &&
    !dicho.includes(`Aprobé “${nombre}”, con esta nota: ${nota}`)
  );
}

export function decirLasNotas(): void {
  const papeles = visor?.avance?.papeles;
  if (!alAbrir || !papeles || visor?.trabajo !== alAbrir.trabajo) return;
  const { trabajo, cuando, desde, dicho } = alAbrir;
  alAbrir = null;
  const guardadas = leer(almacen, trabajo).map(({ visible }) => visible);
  const yaDicho = [dicho, ...guardadas].join('\n');
  for (const papel of papeles) {
    const { rubro, nombre, corrida } = papel;
    if (!falta(papel, cuando, desde, yaDicho)) continue;
    void varemo.notaDeAprobacion({ trabajo, rubro, papel: nombre }).then(
      ({ mensaje, visible = '' }) =>
        mensaje && juntarEn(trabajo, { id: idDeNota(corrida, visible), mensaje, visible }),
      () => {},
    );
  }
}

export function recordarLoAprobado(
  trabajo: Trabajo,
  { chat, esperando }: Pick<Conversacion, 'chat' | 'esperando'>,
): void {
  const lineas = chat.map(linea => ('texto' in linea ? linea.texto : ''));
  const dicho = [...lineas, ...esperando.map(({ visible }) => visible)];
  const cuando = Date.now();
  // De lo anterior a lo más viejo que guarda el chat ya no se sabe: decirlo otra vez sería pedir el mismo cambio dos veces.
  const desde = Math.max(cuando - UNA_SEMANA, Date.parse(chat[0]?.t ?? '') || 0);
  alAbrir = { trabajo, cuando, desde, dicho: dicho.join('\n') };
  decirLasNotas();
}
