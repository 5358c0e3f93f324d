// Quitar de la lista de esta compu un solo año de una auditoría: el que se empezó aquí cuando otro equipo ya llevaba ese cliente.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { type Anotar, aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { equipo as tabla } from '../comun/puente.ts';

interface Piezas {
  programa: CorrerPrograma;
  trabaja: (trabajo: string) => boolean;
  quitarAuditoria: (trabajo: string) => void;
  avisarAuditorias: () => void;
  anunciarAuditorias: () => Promise<unknown>;
  laLlevanAparte: (trabajo: string) => Record<string, readonly string[]> | undefined;
  anotar: Anotar;
}

const LIMITE = 30_000;
const NO_SE_PUDO = 'No se pudo quitar: inténtalo otra vez.';
const SE_TRABAJA = 'Se está trabajando en ella: quítala cuando termine.';
const ES_LA_UNICA = 'Ya nadie más lleva a este cliente: la tuya se queda en la lista.';

export const crearQuitarAno = (piezas: Piezas): Pick<Respuestas<typeof tabla>, 'quitarAno'> => ({
  async quitarAno(trabajo) {
    const ejercicio = anoPedido(trabajo);
    if (ejercicio === null) return { error: NO_SE_PUDO };
    // Quien lleva la otra pudo quitarla primero: sin ninguna, el despacho deja de ver a ese cliente.
    const llevan = () => piezas.laLlevanAparte(trabajo)?.[ejercicio] !== undefined;
    const llevaban = llevan();
    await piezas.anunciarAuditorias();
    if (llevaban && !llevan()) return { error: ES_LA_UNICA };
    const ocupada = piezas.trabaja(trabajo) ? ['--trabaja'] : [];
    const { salida } = await piezas.programa(
      'alta.py',
      ['quitar', '--ejercicio', ejercicio, ...ocupada, '--json'],
      { cwd: trabajo, limite: LIMITE },
    );
    const dicho = ultimoJson(salida);
    if (!esRegistro(dicho) || dicho.error) return { error: porQueNo(salida, NO_SE_PUDO) };
    if (dicho.ocupada) return { error: SE_TRABAJA };
    piezas.anotar('alta: se quitó un año de la lista');
    // Era su único año: sale toda.
    if (dicho.entera) piezas.quitarAuditoria(trabajo);
    piezas.avisarAuditorias();
    void aparte(piezas.anunciarAuditorias, piezas.anotar);
    return { ok: true };
  },
});
