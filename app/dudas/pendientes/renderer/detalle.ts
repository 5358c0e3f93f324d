// Lo que dejó el asistente en un pendiente, parte por parte.

import { enLinea } from '../../../asistente/chat/renderer/texto/linea.ts';
import { formatear } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { boton, con, nodo, type Quiza, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { vivo } from '../../../cimientos/piezas/renderer/senales/vivo.ts';
import { quienAplica } from '../../../cimientos/preguntas/comun/acciones/frases.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { porVerificar } from '../../../cimientos/texto/comun/citas.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { hace } from '../../../cimientos/texto/comun/hora.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { aQuien } from '../../../cimientos/texto/comun/palabras.ts';
import type { PendienteEnPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import { librosQueFaltan } from '../../../fuentes/leyes/renderer/actuales.ts';
import { botonesNorma, conCitas, segunLosLibros } from '../../../fuentes/leyes/renderer/citas.ts';
import { NADIE_LO_AUTORIZA, quienDecide } from '../../correcciones/comun/quien.ts';
import { rotuloDeNota } from '../../notas/comun/citas.ts';
import { deCualCompu } from '../comun/de_otra.ts';
import type { Contestada, Escrito, Fundamento, Pendiente } from '../comun/panel.ts';
import { avisoDe } from './aviso.ts';
import { correSola, quienDecideLoInsistido } from './responder.ts';

const llano = (frase: string) => sinPunto(loQueSeAcepta(frase));

const SIN_LIBRO =
  'el despacho todavía no tiene su libro en “Mis normas”, y el pendiente no dice dónde se leyó';

/** Sólo está verificada la cita que alguien pudo leer. */
function enQueSeBasa({ cita, por_que, verificado, leido, razon }: Fundamento): HTMLElement {
  const dice = nodo('span', 'dd-texto');
  return segunLosLibros(dice, () => {
    const sinLibro = !leido && porVerificar(cita, librosQueFaltan()).citas.length > 0;
    const porque = verificado ? SIN_LIBRO : razon;
    const marca =
      verificado && !sinLibro
        ? `Verificado en su texto vigente${leido ? ` (${llano(leido)})` : ''}.`
        : `Por verificar${porque ? `: ${llano(porque)}` : ''}.`;
    const partes = [cita && `${sinPunto(cita)}.`, por_que && `${llano(por_que)}.`, marca];
    const suyos = verificado && !sinLibro ? [] : botonesNorma(cita, dice);
    dice.replaceChildren(partes.filter(Boolean).join(' '), ...suyos.flatMap(uno => [' ', uno]));
  });
}

/** `aqui`: lo de otra compu no se decide en esta auditoría, sino donde está. */
function enEspera(p: Pendiente, aqui: boolean): string {
  const { espera, insistio, pedido, recomendacion } = p;
  if (espera === 'prueba') {
    const que = pedido && ` (“${sinPunto(pedido)}”)`;
    return `Se le pidió la prueba al cliente${que}. Si llega y lo prueba, se cierra con su fundamento; si no, no se aplica.`;
  }
  if (!espera) return '';
  const { quien, razon } = insistio;
  const porque = razon && `: “${sinPunto(razon)}”`;
  const insistieron = `${quien || 'Alguien'} insistió sin fundamento contra el aviso del asistente${porque}.`;
  const decide = aqui ? quienDecideLoInsistido(p) : 'otro';
  if (decide === 'yo')
    return `${insistieron} No se cierra hasta que lo decidas, en “Lo que chocó con un aviso”; lo demás sigue.`;
  // Quien lo ve desde otra compu no tiene con qué quedarse con lo recomendado.
  const conSalida = recomendacion && aqui && !soloVer;
  const salida = conSalida
    ? ` Si te quedas con lo que recomienda el asistente (“${llano(recomendacion)}”), ya no espera.`
    : '';
  const sigue =
    decide === 'nadie'
      ? `${conMayuscula(NADIE_LO_AUTORIZA)}: platícalo con su fundamento.`
      : `No se cierra hasta que ${quienDecide(espera)} decida, desde su cuenta; lo demás sigue.`;
  return `${insistieron} ${sigue}${salida}`;
}

function losPasos({ pasos }: Pendiente): Quiza<Node> {
  const renglones = pasos.map(({ que, recomendacion, cita, verificado }) =>
    con(
      nodo('li'),
      nodo('strong', '', `${llano(que)}:`),
      ' ',
      conCitas(nodo('span'), recomendacion, { plano: true }),
      ' ',
      cita &&
        nodo('small', 'paso-norma', `${sinPunto(cita)}${verificado ? '' : ' (por verificar)'}.`),
    ),
  );
  return renglones.length > 0 && con(nodo('ol', 'pasos-indicio'), ...renglones);
}

function loDicho(dicho: Contestada | null, sigue: string): Quiza<Node> {
  if (!dicho) return null;
  const { aplicada, delEquipo, eleccion, fecha, quien, texto } = dicho;
  const suyo = sinPunto(texto);
  return con(
    nodo('span', 'dd-texto'),
    // Quien acepta lo recomendado no escribe nada: son las palabras del asistente.
    ...(eleccion === 'asi' ? [loQueSeAcepta(suyo)] : [talCual(suyo)]),
    vivo('span', '', () => {
      const dichos = [quien, delEquipo && 'desde su compu', hace(fecha)];
      return ` (${dichos.filter(Boolean).join(', ')}).`;
    }),
    !aplicada && sigue && ` ${sigue}`,
  );
}

/** La que se entregó con su papel. Una copia trae las notas, pero no de qué corrida son. */
function notaDelPapel({ papel, rubro }: Pendiente): { corrida: string } | { ruta: string } | null {
  const esEse = (suRubro: unknown, nombre: string) =>
    plano(nombre) === plano(papel) && (!rubro || String(suRubro) === rubro);
  if (soloVer) {
    const { compu, indice } = soloVer;
    const suya = indice.find(
      una => una.compu === compu && /^REVISION_/i.test(una.archivo) && esEse(una.rubro, una.papel),
    );
    return suya?.nota ? { ruta: suya.nota } : null;
  }
  const corrida = visor?.avance?.papeles.find(uno => esEse(uno.rubro, uno.nombre))?.corrida;
  return corrida ? { corrida: String(corrida) } : null;
}

/** La que dice de dónde salió; si no, la de su papel. */
function notaDeOrigen(p: Pendiente): Quiza<Node> {
  const { origen, papel } = p;
  const cual = origen ? { ruta: origen } : notaDelPapel(p);
  if (!cual) return null;
  const suyo: HTMLButtonElement = boton('liga', origen ? rotuloDeNota(origen) : papel, () =>
    abrirDesde(suyo, varemo.abrirNota({ trabajo: laQueSeVe(), ...cual })),
  );
  suyo.title = 'Leer esta nota aquí';
  return suyo;
}

/** Lo que escribió el asistente, sin los asteriscos de sus negritas. */
const escrito = (texto: string) => con(nodo('span', 'dd-texto'), ...enLinea(texto));
const citado = (texto: string, entero = false) =>
  conCitas(nodo('span', 'dd-texto'), texto, { entero });

const NO_CONTESTA = 'Todavía no contesta: ';
const NO_SE_APLICO = 'No se aplicó: el legajo se cerró antes.';

/** Lo que escribió el asistente trae sus marcas, como en el chat. */
function loQueContesto(texto: string): HTMLElement {
  const dice = nodo('div', 'pendiente-contesto');
  formatear(dice, texto);
  return dice;
}

/** Con su rótulo, que puede cambiar con la hora. */
type Parte = [string | (() => string), Quiza<Node | string>];

/** Lo que alguien le escribió a su asistente, y lo que él contestó. */
function loEscrito({ delEquipo, fecha, quien, respuesta, texto }: Escrito) {
  const desde = delEquipo ? 'desde su compu' : 'a distancia';
  const falta = delEquipo
    ? `${NO_CONTESTA}contesta en cuanto pueda, en la compu que tiene este pendiente.`
    : `${NO_CONTESTA}le llegó a la compu que lleva la auditoría y contesta en cuanto pueda.`;
  const alguien = quien || (delEquipo ? 'Tu equipo' : 'El socio');
  return [
    [() => `${alguien}, ${desde}, ${hace(fecha)}`, talCual(texto)],
    respuesta
      ? [() => `El asistente le contestó, ${hace(respuesta.fecha)}`, loQueContesto(respuesta.texto)]
      : ['El asistente', falta],
  ] as Parte[];
}

/** Cada parte, sólo si trae algo. `deOtra`, si es de otra compu. */
export function detallesDe(p: Pendiente, deOtra?: PendienteEnPantalla | null): HTMLElement[] {
  const aAlguien = aQuien(p.a_quien);
  const va = deOtra?.estadoEquipo;
  // Lo de otra compu se aplica allá; con el legajo cerrado, nadie lo aplica.
  const aplica = quienAplica(deOtra ? !deOtra.deOtra.aMano : correSola());
  const cerrada = yaCerrada();
  // Lo que espera a alguien no lo aplica la rutina: ya lo dice «En espera».
  const porAplicar = p.espera ? '' : `Todavía no la aplica ${aplica}.`;
  const falta = cerrada ? NO_SE_APLICO : porAplicar;
  const partes: Parte[] = [
    ['Es de', deOtra && deCualCompu(deOtra)],
    ['Tu equipo', va && `${va.texto}.`],
    [
      'Lo que recomienda el asistente',
      losPasos(p) || (p.recomendacion && citado(p.recomendacion, true)),
    ],
    ['Aviso del asistente', p.aviso && avisoDe(p.aviso, p)],
    ['En espera', !cerrada && enEspera(p, !deOtra)],
    [`${p.dijeron?.quien} contestó`, p.dijeron && talCual(p.dijeron.texto)],
    ['Ya contestaron', loDicho(p.contestada, falta)],
    ['Lo que aportaron', loDicho(p.aporto, cerrada ? '' : `Es información: la revisa ${aplica}.`)],
    ['Qué pasa', p.observado && citado(p.observado)],
    ['Contra qué se comprobó', p.comprobado && escrito(p.comprobado)],
    ['Cuánto', p.cuanto],
    ['Depende de', p.condicional && escrito(p.condicional)],
    ['Fundamento', enQueSeBasa(p.fundamento)],
    [
      'Qué hay que preguntar',
      p.pregunta && escrito(`${p.pregunta}${aAlguien && ` (${aAlguien})`}`),
    ],
    ['Se cierra con', p.cierra_con && escrito(p.cierra_con)],
    ['La nota de revisión', !deOtra && notaDeOrigen(p)],
    ['Toca los papeles', p.papeles.length > 0 && talCual(p.papeles.join(' · '))],
    ...p.notas.map(({ fecha, texto }): Parte => [() => `Nota, ${hace(fecha)}`, escrito(texto)]),
    ...p.escritos.flatMap(loEscrito),
  ];
  return partes.flatMap(([rotulo, valor]) =>
    valor
      ? [
          typeof rotulo === 'string' ? nodo('dt', '', rotulo) : vivo('dt', '', rotulo),
          con(nodo('dd'), typeof valor === 'string' ? nodo('span', 'dd-texto', valor) : valor),
        ]
      : [],
  );
}
