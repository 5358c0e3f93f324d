// La independencia del equipo, dentro de su renglón del calendario: cada persona con su parte, y cómo se completa.
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { noLeToca, sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { enEsta, laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  noSePudo,
  preguntaDe,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { comoSeVe, type PersonaDelEquipo, type TeamIndependenceView } from '../comun/equipo.ts';
import type { FilaDeCalendario } from '../comun/ver.ts';
import { vecinosDelCalendario } from './vecinos.ts';

const SE_QUEDA_MS = 20_000;

/** En qué quedó lo último que se picó: el panel se pinta otra vez en cuanto cambia, y ahí se sigue leyendo. */
let independenciaAviso = { de: '', frase: '', falla: false, hasta: 0 };

/** Mientras se lee, su renglón no se guarda tras «Ver más», donde van las fechas ya cumplidas. */
export const seLeeElAviso = () =>
  independenciaAviso.de === visor?.trabajo && Date.now() < independenciaAviso.hasta;

function pintarAviso(renglon: HTMLElement): void {
  const { frase, falla } = independenciaAviso;
  ponerTexto(renglon, seLeeElAviso() ? frase : '');
  renglon.classList.toggle('es-error', falla && seLeeElAviso());
}

export function renglonDelEquipo(): HTMLElement {
  const renglon = nodo('p', 'mensaje-campo independencia-aviso');
  renglon.role = 'status';
  pintarAviso(renglon);
  return renglon;
}

const pintarAvisos = () => {
  for (const uno of document.querySelectorAll<HTMLElement>('.independencia-aviso'))
    pintarAviso(uno);
};

function decir(de: string, frase: string, falla = false): void {
  independenciaAviso = { de, frase, falla, hasta: Date.now() + SE_QUEDA_MS };
  pintarAvisos();
  setTimeout(pintarAvisos, SE_QUEDA_MS + 50);
}

function persona(una: PersonaDelEquipo, anio: string): HTMLElement {
  const { papel, porQue, confirmo, chip, tono, estado } = una;
  const quienMira = visor?.correcciones?.yo?.personaId;
  // La copia dice quién usa la compu que la mandó, no quién la mira.
  const nombre =
    quienMira || soloVer ? comoSeVe(una.nombre, una.id === String(quienMira)) : una.visto;
  // Quien ya se fue del despacho confirmó la de un año anterior: el de su fecha. En otro horario que el de México, la de la última
  // noche del año tiene aquí fecha del que sigue.
  const deCual = [anio, confirmo?.match(/\d{4}$/)?.[0] ?? anio].sort()[0];
  // Con el informe fechado cuenta la de todos. La de quien llegó después, o la que no se alcanzó a saber, no la dice nadie.
  const consta = estado !== 'cubierta' || confirmo !== null;
  const cubierta = consta
    ? `Confirmó la de ${deCual} el ${confirmo}.`
    : 'El informe se fechó con la del equipo de entonces: la suya aquí no consta.';
  const detalle =
    estado === 'cubierta'
      ? `${conMayuscula(papel)}. ${cubierta}`
      : `${conMayuscula(papel)}: ${porQue ?? 'falta su parte'}.`;
  return con(
    nodo('li', 'independencia-persona'),
    renglonTitulo(
      nodo('span', 'tal-cual', nombre),
      pastillas(consta ? [{ texto: chip, tono }] : []),
    ),
    nodo('p', 'rubro-papel', detalle),
  );
}

export const equipoIndependencia = ({ personas, anio }: TeamIndependenceView): HTMLElement =>
  con(nodo('ul', 'independencia-equipo'), ...personas.map(una => persona(una, anio)));

function botonConfirmar({ anio, personas }: TeamIndependenceView): HTMLElement {
  const conAmenaza = personas.some(({ yo, estado }) => yo && estado === 'amenaza');
  const confirmar = boton('boton-acento', 'Confirmar mi independencia');
  return conPregunta(confirmar, 'independencia:confirmar', () => {
    const de = laQueSeVe();
    return {
      cont: confirmar.closest<HTMLElement>('.fila-lista'),
      reemplaza: confirmar.closest<HTMLElement>('.bloque-botones'),
      q: preguntaDe('confirmarIndependencia', { anio }),
      async alSi() {
        const hecho = await varemo.calidadMandar({ tipo: 'independencia', anio }).catch(() => null);
        if (!hecho || 'error' in hecho) {
          decir(de, hecho?.error || 'No se pudo confirmar; intenta otra vez.', true);
          throw noSePudo('No se pudo; intenta otra vez.');
        }
        verYa(de, 'fechas', fechas => ({
          ...fechas,
          filas: fechas.filas.map(fila => fila.conLaMia ?? fila),
        }));
        decir(
          de,
          conAmenaza
            ? 'Confirmada. Aquí tu parte queda cubierta cuando se decida tu amenaza.'
            : 'Confirmada: tu parte queda cubierta aquí y en tus demás auditorías.',
        );
        vecinosDelCalendario.alConfirmarIndependencia?.();
      },
    };
  });
}

const botonDecidir = ({ amenazas, meToca }: TeamIndependenceView) =>
  boton(
    meToca ? 'boton-vidrio' : 'boton-acento',
    amenazas === 1 ? 'Decidir la amenaza' : 'Decidir las amenazas',
    () => vecinosDelCalendario.decidirAmenazas?.(),
  );

function botonRevisar(): HTMLElement {
  const revisar = boton('boton-vidrio', 'Revisar ahora', async () => {
    const suya = enEsta();
    revisar.disabled = true;
    ponerTexto(revisar, 'Revisando…');
    const hecho = await varemo
      .independenciaRevisar(suya)
      .catch(() => ({ error: 'No se pudo revisar; intenta otra vez.' }));
    revisar.disabled = false;
    ponerTexto(revisar, 'Revisar ahora');
    if ('error' in hecho) decir(suya.trabajo, hecho.error, true);
    else decir(suya.trabajo, 'Revisado con la nube del despacho: se pone al día en un momento.');
  });
  return revisar;
}

const botonDeclaraciones = (clase: string) =>
  botonPedir('Anotar las declaraciones', 'declaraciones', {
    pedido:
      'Aquí están las declaraciones de independencia del equipo de esta auditoría: anótalas en el calendario con su fecha y quién las confirmó (`calendario.py anotar --cual independencia`, con sus nombres en `--de`), y guárdalas con lo de la auditoría.',
    visible: 'Aquí están las declaraciones de independencia del equipo de esta auditoría.',
    clase,
    pregunta: 'declaracionesIndependencia',
    conArchivos: true,
    yaDice: 'independencia',
    sinCliente: true,
    noLeToca: noLeToca('declaraciones'),
  });

export const botonesIndependencia = ({ equipo }: FilaDeCalendario): Quiza<HTMLElement>[] => [
  equipo?.meToca && !sinAcceso && botonConfirmar(equipo),
  equipo?.puedeDecidir && equipo.amenazas > 0 && botonDecidir(equipo),
  equipo && !sinAcceso && botonRevisar(),
  !yaCerrada() &&
    (!equipo || equipo.sinCuenta) &&
    botonDeclaraciones(equipo ? 'boton-vidrio' : 'boton-acento'),
];
