// Las compus del despacho: la nube las conoce por su huella, nunca por su nombre.
import { diaEnMexico } from '../calidad/comun.ts';
import { type Compu, huellaDeSecreto } from '../datos.ts';
import { avisarle } from '../distancia/avisos.ts';
import { entraronPor, olvidarSuCodigo } from '../distancia/celulares.ts';
import { DIA, esHuella, fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { lasDe, lasQueLeTocan } from './auditorias.ts';
import { cancelarLasQueHizo } from './invitaciones.ts';
import { esLaUltimaDelTitular, sigueEntrando, titularDe } from './papel.ts';
import { exigir } from './quien.ts';
import { soloEnEsas } from './respaldo.ts';

export function compus(pedido: Pedido) {
  exigir(pedido, 'llevar_a_la_gente');
  const { despacho, compu } = pedido;
  const verla = ([huella, una]: [string, Compu]) => {
    const { de, primera, vista, quitada, quito, acceso } = una;
    const lleva = [...new Set(lasDe(despacho, una).map(suya => suya.huella))];
    const sin = quitada ?? despacho.accesos[acceso]?.quitado;
    return {
      compu: huella,
      de,
      nombre: despacho.personas.find(({ id }) => id === de)?.nombre,
      primera: diaEnMexico(primera),
      ultima: diaEnMexico(vista),
      entro: primera,
      vista,
      lleva,
      solas: soloEnEsas(despacho, otra => otra === una),
      // Sin ella, las que firma esperan a otro socio.
      ...(esLaUltimaDelTitular(despacho, una) && { firma: lasQueLeTocan(despacho, de, 'firma') }),
      esta: huella === compu,
      ...(sin && { quitada: sin }),
      ...(quito && { quito: despacho.personas.find(({ id }) => id === quito)?.nombre }),
      // También una del titular: si se la robaron, quizá él ya no puede.
      puede_quitar: !sin && huella !== compu,
    };
  };
  return { compus: Object.entries(despacho.compus).map(verla) };
}

/** Las de esta persona que entraron después que la compu o el celular que pregunta: si no fue ella, aquí se nota. */
export function entraronDespues({ acceso, ahora, celular, compu, despacho, persona }: Pedido) {
  const accesoDe = (una?: Compu) => una && despacho.accesos[una.acceso];
  const esta = despacho.compus[compu ?? ''];
  const desde = celular
    ? (despacho.celulares?.[celular]?.alta ?? '')
    : (despacho.accesos[huellaDeSecreto(acceso ?? '')]?.desde ?? esta?.primera ?? fechaDe(ahora));
  return Object.entries(despacho.compus).flatMap(([huella, una]) => {
    const suyo = accesoDe(una);
    if (una.de !== persona.id || huella === compu || !suyo?.desde || suyo.desde <= desde) return [];
    if (!sigueEntrando(despacho, una)) return [];
    const invito = despacho.personas.find(({ id }) => id === suyo.invito && id !== persona.id);
    return [{ compu: huella, entro: suyo.desde, ...(invito && { invito: invito.nombre }) }];
  });
}

export function quitarCompu(pedido: Pedido) {
  const { despacho, cuerpo, persona, ahora } = pedido;
  const suya = esHuella(cuerpo.compu) && despacho.compus[cuerpo.compu];
  // Las que entraron con su nombre las quita cada quien.
  const esReciente = entraronDespues(pedido).some(una => una.compu === cuerpo.compu);
  if (pedido.celular && !esReciente) return rechazar(403, 'Eso se hace desde una compu.');
  if (!esReciente) exigir(pedido, 'llevar_a_la_gente');
  if (!suya) return rechazar(404, 'Esa compu no está en tu despacho.');
  // Quien lo pide con una lista de antes no cambia cuándo ni quién.
  if (!suya.quitada) Object.assign(suya, { quitada: diaEnMexico(ahora), quito: persona.id });
  // Quien se la llevó pudo hacerse antes otra entrada.
  cancelarLasQueHizo(despacho, { en: cuerpo.compu as string });
  olvidarSuCodigo(despacho, suya.de);
  // Si no se perdió, su dueño lo nota en su celular y en sus otras compus.
  if (suya.de !== persona.id) avisarle({ despacho, ahora }, suya.de);
  // Su acceso tampoco sirve ya sin decir de qué compu viene, salvo que otra siga entrando con él.
  const otras = Object.values(despacho.compus).some(
    una => una.acceso === suya.acceso && sigueEntrando(despacho, una),
  );
  const acceso = despacho.accesos[suya.acceso];
  if (!otras && acceso) acceso.quitado = suya.quitada;
  const celulares = entraronPor(despacho, cuerpo.compu as string);
  return { ok: true, titular: suya.de === titularDe(despacho).id, celulares };
}

const SE_DICE = 30 * DIA;

/** Las de esta persona a las que alguien más les quitó el acceso. */
export const leQuitaron = ({ ahora, despacho, persona }: Pedido) =>
  Object.entries(despacho.compus).flatMap(([compu, { de, quitada, quito }]) => {
    const suya = de === persona.id && quitada && quito && quito !== persona.id;
    if (!suya || Date.parse(quitada) < ahora - SE_DICE) return [];
    return [
      { compu, cuando: quitada, quien: despacho.personas.find(({ id }) => id === quito)?.nombre },
    ];
  });

const PROBLEMAS = ['sin_python', 'python_viejo', 'certificados', 'sin_red', 'otro'];

/** Cómo está la compu que pregunta. Sin problema, el que tenía ya no está. */
export function estadoDeCompu({ despacho, compu, cuerpo, ahora }: Pedido) {
  const suya = compu && despacho.compus[compu];
  if (!suya) return rechazar(400, 'Falta qué compu es.');
  const { problema, desde } = (cuerpo.copias ?? {}) as Record<string, unknown>;
  delete suya.problema;
  if (PROBLEMAS.includes(problema as string)) {
    const cuando = Date.parse(String(desde));
    suya.problema = { problema: problema as string, desde: fechaDe(cuando || ahora) };
  }
  return { ok: true };
}
