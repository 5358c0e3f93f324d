// Un papel que hicieron dos compus es un solo renglón: dice quién más lo hizo, abre el suyo y deja escoger con cuál se queda
// el equipo.
import { llavePapel, tambienLoHizoOtro } from '../../../cimientos/panel/comun/avance.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import {
  alDecirQueSi,
  laQueSeVe,
  miNombre,
  soyYo,
} from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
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

/** El equipo ya escogió uno, y es éste. */
function seQuedo({ nombre, rubro, suyo }: PapelConEquipo): boolean {
  const escogidos = Object.values(visor?.avance?.se_queda ?? {});
  const este = escogidos.find(
    uno => llavePapel(uno.rubro, uno.nombre) === llavePapel(rubro, nombre),
  );
  return este !== undefined && (suyo ? este.compu === suyo.deOtra.compu : soyYo(este.de));
}

/** Vacío si nadie más lo hizo. */
export function tambienLoHizo(papel: PapelConEquipo): HTMLElement[] {
  const { suyo } = papel;
  if (soloVer)
    return (papel.tambien ?? []).map(({ quien, estado }) =>
      nodo('p', 'nota nota-papel', tambienLoHizoOtro(quien ?? 'otra compu', estado)),
    );
  // Lo ya aprobado no se quita escogiendo otro.
  const seEscoge = !auxiliarEnEquipo();
  const enEsta = con(
    nodo('div', 'tambien-lo-hizo'),
    nodo('p', 'nota-papel', 'También se hizo en esta compu.'),
    seEscoge && papel.estado !== 'revisado' && botonQuedarse(papel, null, 'el de esta compu'),
  );
  const quedo = !papel.hecho_aqui && papel.estado !== 'revisado' && seQuedo(papel);
  // El panel lo sabe antes que lo de las demás compus: el que no se escogió ya no se ofrece.
  const otros = tambienDe(papel).filter(({ estado }) => !quedo || estado === 'revisado');
  const deOtras = otros.map(otro => {
    const este = suyo ? elDe(suyo) : 'el de esta compu';
    const ligas = [
      lista(otro.legajo).length > 0 && botonAbrirDeOtra(otro, 'liga', 'Abrir el suyo'),
      seEscoge &&
        otro.estado !== 'revisado' &&
        botonQuedarse(papel, suyo?.deOtra.compu ?? null, este),
      seEscoge &&
        papel.estado !== 'revisado' &&
        botonQuedarse(papel, otro.deOtra.compu, elDe(otro)),
    ];
    return con(
      nodo('div', 'tambien-lo-hizo'),
      nodo('p', 'nota-papel', tambienLoHizoOtro(otro.deOtra.quien, otro.estado)),
      ...ligas,
    );
  });
  if (papel.hecho_aqui) return [enEsta, ...deOtras];
  return quedo && deOtras.length === 0
    ? [nodo('p', 'nota nota-papel', 'El equipo se quedó con éste.')]
    : deOtras;
}
