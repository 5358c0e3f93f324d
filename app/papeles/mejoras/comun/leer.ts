// Las mejoras de una auditoría, de los renglones que deja el plugin: de cada clase vale el último.
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { esAlguien } from '../../../dudas/respuestas/comun/palabras.ts';
import type { Causa, Entro, EstadoDeRegla, Mejora, Via } from './panel.ts';

type Renglon = Record<string, unknown>;

interface Junta {
  comentario: Renglon;
  resultado?: Renglon;
  comparacion?: Renglon;
  deshecho?: Renglon;
  regla?: Renglon;
  regla_aqui?: Renglon;
  versiones: number;
}

export interface Comentario {
  id: string;
  fecha: string;
  texto: string;
  quien: string;
  resultado: { estado: string; nota: string | null } | null;
}

interface Estado extends Pill {
  nota?: string;
}

const POR_REVISAR: Estado = { tono: 'azul', texto: 'Por revisar', nota: 'Lo ve el asistente.' };
const ESTADOS: Readonly<Record<string, Estado>> = {
  papel: { tono: 'ok', texto: 'Se corrigió el papel' },
  plantilla: { tono: 'ok', texto: 'Se cambió su plantilla' },
  empresa: {
    tono: 'azul',
    texto: 'Va a la ficha de la empresa',
    nota: 'Con el visto bueno de una persona.',
  },
  instructivo: { tono: 'warn', texto: 'En prueba desde cero', nota: 'Va al instructivo.' },
  instructivo_paso: {
    tono: 'ok',
    texto: 'Ya está en el instructivo',
    nota: 'Pasó su prueba desde cero.',
  },
  instructivo_no_paso: { tono: 'rojo', texto: 'No pasó su prueba desde cero' },
  no_aplica: { texto: 'No se hizo' },
  al_socio: {
    tono: 'warn',
    texto: 'Se le propone al socio',
    nota: 'Al socio que firma: no entra solo.',
  },
};
const NIVELES: Readonly<Record<string, string>> = {
  forma: 'De forma',
  fondo: 'De fondo',
  juicio: 'De juicio',
};
const DESTINOS: Readonly<Record<string, string>> = {
  entrega: 'Esta entrega',
  empresa: 'La plantilla de la empresa',
  predeterminada: 'La predeterminada del despacho',
  instructivo: 'El instructivo',
};
const VIAS = ['mejorado', 'revision'];
const CAUSAS = ['instructivo', 'regla', 'las_dos'];

const texto = (valor: unknown) => (valor == null ? '' : String(valor));
const oNada = (valor: unknown) => texto(valor) || null;

/** Cada renglón que se entiende; lo que alguien dejó a medias se salta. */
function juntar(renglones: string): Map<string, Junta> {
  const juntas = new Map<string, Junta>();
  for (const escrito of renglones.split('\n')) {
    let renglon: unknown;
    try {
      renglon = JSON.parse(escrito);
    } catch {
      continue;
    }
    if (!esRegistro(renglon) || typeof renglon.id !== 'string') continue;
    const suya = juntas.get(renglon.id);
    if (renglon.tipo === 'comentario')
      juntas.set(renglon.id, { comentario: renglon, versiones: 0 });
    else if (renglon.tipo === 'version') {
      if (suya) suya.versiones++;
    } else if (suya && typeof renglon.tipo === 'string')
      Object.assign(suya, { [renglon.tipo]: renglon });
  }
  return juntas;
}

/** Mientras lo entregado no se corrija, o si sólo era para los que sigan, el papel está como estaba. */
function comoVa({ estado, destinos }: Renglon): string {
  const suyos = textos(destinos);
  const soloSuPlantilla = estado === 'papel' && suyos.length > 0 && !suyos.includes('entrega');
  return soloSuPlantilla ? 'plantilla' : texto(estado);
}

function estadoDe({ comentario, resultado, regla_aqui }: Junta): Estado {
  if (!resultado && (comentario.via !== 'revision' || comentario.causa !== 'regla'))
    return POR_REVISAR;
  if (!resultado)
    return regla_aqui
      ? { texto: 'No va a Varemo' }
      : { tono: 'azul', texto: 'Va a Varemo', nota: 'Como regla general.' };
  const estado = comoVa(resultado);
  return ESTADOS[estado] ?? { texto: estado };
}

/** Alguien dijo que no saliera. */
export const seQuedaAqui = (quien: string): EstadoDeRegla => ({
  texto: 'Regla general: se queda aquí',
  nota: esAlguien(quien) ? `La dejó aquí ${quien}.` : 'No se le manda a Varemo.',
});

function estadoDeRegla({
  comentario,
  regla = {},
  regla_aqui,
  deshecho,
}: Junta): EstadoDeRegla | null {
  if (comentario.via !== 'revision' || !comentario.regla) return null;
  if (regla.folio)
    return {
      tono: 'ok',
      texto: 'Regla general: enviada',
      nota: `Se mandó a Varemo (${texto(regla.folio)}).`,
    };
  if (deshecho) return null;
  if (regla_aqui) return seQuedaAqui(texto(regla_aqui.quien));
  return regla.no_salio
    ? {
        tono: 'warn',
        texto: 'Regla general: no salió',
        nota: 'Traía algo de la auditoría; el asistente la reescribe.',
      }
    : {
        tono: 'azul',
        texto: 'Regla general: por salir',
        nota: 'Sale sola a Varemo, limpia de datos.',
      };
}

/** La última que escribió el asistente. */
function reglaPorSalir(junta: Junta): Pick<Mejora, 'regla'> {
  const { comentario, regla = {} } = junta;
  const dice = oNada(regla.regla) ?? oNada(comentario.regla);
  const yaNo = regla.folio || regla.no_salio || junta.regla_aqui || junta.deshecho;
  return dice && comentario.via === 'revision' && !yaNo ? { regla: dice } : {};
}

const comoEntro = ({ fecha, porque, evidencia, empresas, foto, socio }: Renglon): Entro => ({
  fecha: oNada(fecha),
  porque: oNada(porque),
  evidencia: oNada(evidencia),
  empresas: typeof empresas === 'number' ? empresas : null,
  foto: oNada(foto),
  socio: socio === true ? '' : oNada(socio),
});

const loDeshizo = ({ quien, despues }: Renglon) => {
  const guardado = textos(despues).map(ruta => `“${ruta}”`);
  return [
    esAlguien(texto(quien)) && `Lo deshizo ${texto(quien)}.`,
    guardado.length > 0 && `Lo que alguien le escribió después quedó en ${guardado.join(' y ')}.`,
  ]
    .filter(Boolean)
    .join(' ');
};

function vista(junta: Junta): Mejora {
  const { comentario, comparacion, deshecho, versiones } = junta;
  const { id, fecha, rubro, papel, quien, texto: pide, via, ya } = comentario;
  const resultado = junta.resultado ?? {};
  const estado: Estado = deshecho
    ? { texto: 'Se deshizo', nota: loDeshizo(deshecho) }
    : estadoDe(junta);
  const instruyo = resultado.instructivo === true && resultado.estado === 'instructivo_paso';
  return {
    id: texto(id),
    fecha: texto(fecha),
    ejercicio: oNada(comentario.ejercicio),
    rubro: texto(rubro),
    papel: texto(papel),
    quien: texto(quien),
    texto: texto(pide),
    via: (VIAS.includes(texto(via)) ? via : ya ? 'ya' : 'rutina') as Via,
    tono: estado.tono,
    estado: texto(estado.texto),
    nota: [conPunto(texto(resultado.nota)), estado.nota].filter(Boolean).join(' ') || null,
    destinos: textos(resultado.destinos).map(uno => DESTINOS[uno] ?? uno),
    forma: resultado.forma === true && !deshecho,
    cambios: typeof comparacion?.total === 'number' ? comparacion.total : null,
    deWord: texto(comparacion?.archivo).toLowerCase().endsWith('.docx'),
    nivel: NIVELES[texto(resultado.nivel ?? comentario.nivel)] ?? null,
    entro: resultado.entro && !deshecho ? comoEntro(resultado) : null,
    deshacer: !deshecho && (versiones > 0 || instruyo),
    pendiente: resultado.estado === 'al_socio' ? oNada(resultado.pendiente) : null,
    causa:
      via === 'revision' && CAUSAS.includes(texto(comentario.causa))
        ? (comentario.causa as Causa)
        : null,
    ...reglaPorSalir(junta),
    reglaEstado: estadoDeRegla(junta),
  };
}

/** El último cambio que alguien le pidió a un papel de esta compu y que el asistente todavía no atiende. */
export const cambioSinHacer = (
  mejoras: readonly Mejora[] | null | undefined,
  { rubro, nombre }: { rubro: unknown; nombre: string },
  ejercicio: string | null | undefined,
): Mejora | undefined =>
  mejoras?.find(
    una =>
      una.estado === POR_REVISAR.texto &&
      una.via !== 'revision' &&
      !una.deOtra &&
      (!una.ejercicio || una.ejercicio === ejercicio) &&
      una.rubro === texto(rubro) &&
      plano(una.papel) === plano(nombre),
  );

/** Todas, la más nueva primero. */
export const todas = (renglones: string): Mejora[] =>
  [...juntar(renglones).values()].reverse().map(vista);

/** Lo que ya se pidió ese año para un papel, lo más nuevo primero. Lo de una versión de antes no dice su año. */
export const delPapel = (
  renglones: string,
  rubro: unknown,
  papel: unknown,
  ejercicio: string | null = null,
): Comentario[] =>
  [...juntar(renglones).values()]
    .filter(
      ({ comentario }) =>
        (!ejercicio || !comentario.ejercicio || comentario.ejercicio === ejercicio) &&
        texto(comentario.rubro) === texto(rubro) &&
        plano(texto(comentario.papel)) === plano(texto(papel)),
    )
    .reverse()
    .map(({ comentario: { id, fecha, texto: pide, quien }, resultado, deshecho }) => ({
      id: texto(id),
      fecha: texto(fecha),
      texto: texto(pide),
      quien: texto(quien),
      resultado: deshecho
        ? { estado: 'deshecho', nota: loDeshizo(deshecho) || null }
        : resultado
          ? { estado: comoVa(resultado), nota: conPunto(texto(resultado.nota)) || null }
          : null,
    }));
