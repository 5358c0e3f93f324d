// Un papel que hicieron dos compus es un solo renglón: dice quién más lo hizo, abre el suyo y deja escoger con cuál se queda
// el equipo.
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PapelConEquipo, PapelEnOtra } from '../../../equipo/entre_compus/comun/papeles.ts';
import { lista } from '../../../equipo/entre_compus/comun/quien.ts';
import { tambienDe } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { botonAbrirDeOtra } from './abrir_de_otra.ts';

/** `a`: la compu que hizo el que se queda; null, ésta. */
function botonQuedarse(papel: PapelConEquipo, a: string | null, de: string): HTMLElement {
  const { nombre, rubro } = papel;
  const clave = `se-queda:${rubro}|${nombre}|${a ?? 'aqui'}`;
  return conPregunta(boton('liga', `Quedarnos con ${de}`), clave, () => {
    const trabajo = laQueSeVe();
    return {
      q: {
        pregunta: `¿Quedarse con ${de}?`,
        texto: `De “${nombre}” cuenta ése en todas las compus de la auditoría, y es el que se revisa. El otro deja de contar; su archivo se queda en su compu.`,
        boton: `Quedarnos con ${de}`,
      },
      alSi: () =>
        alDecirQueSi(varemo.escogerPapel({ trabajo, rubro, papel: nombre, a, quien: miNombre() })),
    };
  });
}

const elDe = ({ deOtra }: PapelEnOtra) => `el de ${deOtra.quien}`;

/** Vacío si nadie más lo hizo. */
export function tambienLoHizo(papel: PapelConEquipo): HTMLElement[] {
  const { suyo } = papel;
  // Lo ya aprobado no se quita escogiendo otro.
  const seEscoge = !soloVer && !auxiliarEnEquipo();
  const enEsta = con(
    nodo('div', 'tambien-lo-hizo'),
    nodo('p', 'nota-papel', 'También se hizo en esta compu.'),
    seEscoge && papel.estado !== 'revisado' && botonQuedarse(papel, null, 'el de esta compu'),
  );
  const deOtras = tambienDe(papel).map(otro => {
    const este = suyo ? elDe(suyo) : 'el de esta compu';
    const ligas = [
      !soloVer && lista(otro.legajo).length > 0 && botonAbrirDeOtra(otro, 'liga', 'Abrir el suyo'),
      seEscoge &&
        otro.estado !== 'revisado' &&
        botonQuedarse(papel, suyo?.deOtra.compu ?? null, este),
      seEscoge &&
        papel.estado !== 'revisado' &&
        botonQuedarse(papel, otro.deOtra.compu, elDe(otro)),
    ];
    const como = otro.estado === 'revisado' ? ' y ya se aprobó' : '';
    return con(
      nodo('div', 'tambien-lo-hizo'),
      nodo('p', 'nota-papel', `También lo hizo ${otro.deOtra.quien}${como}.`),
      ...ligas,
    );
  });
  return papel.hecho_aqui ? [enEsta, ...deOtras] : deOtras;
}
