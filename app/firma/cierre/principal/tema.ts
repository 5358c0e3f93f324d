import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { enWord } from '../../../cimientos/panel/principal/guardar.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { abrirDeFuera } from '../../../cimientos/rutas/principal/dentro.ts';
import type { cierre as tabla } from '../comun/puente.ts';

/** Nada que mande la página escoge otro documento. */
const CIERRE_WORD = new Map([
  ['memorandum', 'Memorándum de finalización'],
  ['gobierno', 'Comunicación con los encargados del gobierno'],
  ['socio', 'Resumen para el socio'],
  ['manifestaciones', 'Carta de manifestaciones'],
  ['junta', 'Junta de cierre, presentación y minuta'],
]);

interface Necesita {
  base: Base;
  notas: { abrir: AbrirDeUna };
  panel: ElPanel;
}

const NO_ESTA =
  'Ese documento todavía no está en el legajo: Varemo lo deja ahí en un minuto. Vuelve a intentarlo.';

const crear = ({ base, notas, panel: { guardar } }: Necesita): Respuestas<typeof tabla> => ({
  async cierreEnWord(pedido) {
    const titulo = CIERRE_WORD.get(pedido?.clave);
    if (!titulo) return { error: 'No se encontró ese documento.' };
    const { dicho: _, ...hecho } = await guardar(pedido, {
      titulo: 'Guardar en Word',
      nombre: enWord(`${titulo} (borrador)`),
      programa: 'cierre.py',
      args: ruta => [pedido.clave, '--json', '--docx', ruta, `--ejercicio=${pedido.ejercicio}`],
      noSePudo: 'No se pudo armar el Word.',
    });
    return hecho;
  },

  async abrirDelCierre(titulo, trabajo) {
    const orden = ['cierre.py', 'donde', '--titulo', String(titulo), '--json'] as const;
    const dicho = await preguntar(base.programa, orden, trabajo).catch(() => null);
    if (!dicho) return { error: 'No se pudo saber dónde está: vuelve a intentarlo.' };
    if (typeof dicho.ruta !== 'string') return { error: NO_ESTA };
    return abrirDeFuera(puerta, notas.abrir, base.registro.carpetaAlcanzable(dicho.ruta), trabajo);
  },
});

/** En las fotos nada se guarda. */
const ejemplo: Respuestas<typeof tabla> = {
  cierreEnWord: async () => ({ cancelado: true }),
  abrirDelCierre: async () => ({ ok: true }),
};

export const cierre = (necesita: Necesita) => ({
  da: { respuestas: crear(necesita), ejemplo } satisfies Da,
});
