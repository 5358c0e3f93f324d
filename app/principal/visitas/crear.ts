// Las visitas de la auditoría abierta.
import type { Avance } from '../../comun/panel/avance.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { sinCrudo } from '../../comun/texto/palabras.ts';
import { leerVisitas } from '../../comun/visitas/plan.ts';
import type { visitas } from '../../comun/visitas/puente.ts';
import { paraVer } from '../../comun/visitas/ver.ts';
import type { Base } from '../base.ts';
import { desde, type Fuente } from '../panel/fuentes.ts';
import { ultimoJson } from '../programas/respuesta.ts';

const NO_SE_PUDO = 'No se pudo abrir; intenta otra vez.';
const LARGO = 120;

export const clavesDeLasVisitas = (avance: Fuente<Avance | null>) => ({
  visitas: desde([avance], dicho => paraVer(leerVisitas(dicho?.visitas))),
});

type Piezas = Pick<Base, 'abierta' | 'programa'> & { alCambiar: () => void };

export const crearVisitas = ({
  abierta,
  alCambiar,
  programa,
}: Piezas): Respuestas<typeof visitas> => ({
  async abrirVisitaFinal(dicho) {
    const trabajo = abierta();
    if (!trabajo) return { error: 'Primero elige una auditoría.' };
    const quien = String(dicho?.quien ?? '')
      .trim()
      .slice(0, LARGO);
    if (!quien) return { error: 'Escribe tu nombre.' };
    const args = ['abrir', '--visita', 'final', '--quien', quien];
    const { codigo, salida } = await programa('visitas.py', args, { cwd: trabajo });
    if (codigo !== 0) return { error: sinCrudo(salida.trim().split('\n').at(-1), NO_SE_PUDO) };
    alCambiar();
    const { mensaje } = (ultimoJson(salida) ?? {}) as { mensaje?: string };
    return { ok: true, mensaje: mensaje ?? null };
  },
});
