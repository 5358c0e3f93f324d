// Lo que un socio decide de una auditoría desde su celular, sea cual sea: un iPhone, un Android, y el más chico con la
// letra más grande.
import {
  A_DISTANCIA,
  type Cambios,
  conAsi,
  conCambios,
  conDosMas,
  conFirma,
  deCual,
  PREGUNTAS,
  type Registro,
} from '../../../celular/de_mentira/despacho.ts';
import { crearDice } from '../../../photo/decir.ts';
import { enUnCelular, type Medidas, type Telefono } from '../../../photo/telefono.ts';

const diceQ = crearDice('q5');
const diceA = crearDice('arreglos4d');
const diceF = crearDice('forma3');

/**
 * The keys are more than labels: `enUno` looks up the measures with them, and they end up in the
 * messages and photo names, which keeps the two phones' photos apart.
 */
const CELULARES: Readonly<Record<string, Medidas>> = {
  android: { ancho: 412, alto: 915, orillas: [28, 16] },
  iphone: { ancho: 393, alto: 852, orillas: [59, 34] },
};
const EL_MAS_CHICO: Medidas = { ancho: 320, alto: 640, orillas: [20, 0] };

/** Todo lo que le puede esperar a quien la firma; su compu está apagada. */
const TODO: Cambios = {
  ...conFirma('p1'),
  '_control/avance.json': conDosMas,
  'calculado/preguntas.json': () => ({ abiertas: PREGUNTAS, a_distancia: A_DISTANCIA }),
};
/**
 * The newer copy is built with `LOS_ASI.slice(2)`, five of these seven. `alDia` expects the
 * group's count to drop by exactly that difference of two.
 */
const LOS_ASI = [80, 81, 82, 83, 84, 85, 86];

/**
 * Needs the list of audits on screen. Waiting for the text keeps callers from reading the audit
 * before it is drawn.
 */
const abrirla = async (tel: Telefono) => {
  await tel.pica('#todas-lista .fila', 'Servicios Modelo');
  await tel.dice('#auditoria-cuerpo', /Para revisar/);
};
/**
 * Compares through JSON, so the order of keys counts. An undefined element in an array becomes
 * `null`, so a missing row gives a difference and not an exception.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Una pregunta del asistente se contesta, y un papel que no terminó se vuelve a pedir. */
async function contestar(tel: Telefono): Promise<void> {
  await abrirla(tel);
  const filas = await tel.filas('#auditoria-cuerpo');
  const [Q7, Q8] = PREGUNTAS.map(una => una.titulo);
  const botones = [Q7, Q8, 'Pagos posteriores'].map(
    cual => filas.find(({ titulo }) => titulo === cual)?.botones,
  );
  diceQ(
    igual(botones, [['Así*', 'Escribir otra cosa'], ['No*', 'Sí'], ['Volver a pedirlo*']]),
    `cada pregunta, con lo recomendado primero; lo que no terminó se vuelve a pedir (${JSON.stringify(botones)})`,
  );
  const DE_LA_PREGUNTA = `[...document.querySelectorAll('#auditoria-cuerpo .fila')].find(una => una.innerText.includes('${Q7}'))`;
  await tel.ver(`${DE_LA_PREGUNTA}.scrollIntoView({ block: 'center' })`);
  await tel.fotografia('q5-celular-botones');

  // Reads the open sheet afresh on each call, since the same one serves for answering and for
  // asking again. The destructuring relies on the texts arriving as title, body and button.
  const hoja = async () => {
    const [titulo, cuerpo, si] = await tel.textos('#decidir-titulo, #decidir-cuerpo, #decidir-si');
    return { titulo, cuerpo, si };
  };
  await tel.pica('#auditoria-cuerpo button', 'Escribir otra cosa');
  const contesta = await hoja();
  diceQ(
    contesta.titulo === 'Contestar la pregunta' &&
      contesta.si === 'Contestar' &&
      contesta.cuerpo?.includes('está apagada: llega cuando se prenda') &&
      (await tel.textos('#decidir-texto')).length === 1,
    `contestar otra cosa: con qué recomienda y cuándo llega (${contesta.cuerpo})`,
  );
  await tel.fotografia('q5-celular-contestar');
  const dicho = 'Sólo a los tres más grandes: los otros dos ya se confirmaron en la preliminar.';
  await tel.escribe('#decidir-texto', dicho);
  await tel.pica('#decidir-si');
  await tel.dice('#decidir-mensaje', /^Mandado/);
  const [mensaje] = await tel.textos('#decidir-mensaje');
  // Takes the most recent item sent. If nothing went out, the optional chaining leaves undefined
  // values and the comparison fails with its message.
  const salio = (await tel.salio()).at(-1);
  diceQ(
    mensaje?.startsWith('Mandado: llega cuando se prenda') &&
      igual([salio?.tipo, salio?.eleccion, salio?.texto], ['contestar', 'otra', dicho]),
    `sale con lo que contestó, y dice cuándo llega (${mensaje})`,
  );
  await tel.fotografia('q5-celular-mandado');

  await tel.pica('#atras');
  await tel.pica('#auditoria-cuerpo button', 'Volver a pedirlo');
  // Only the sheet's wording is checked: its button is not pressed, so this request is not sent.
  // The sheet is left open, and `enUno` loads the example again before going on.
  const vuelve = await hoja();
  diceQ(
    vuelve.titulo === 'Volver a pedir “Pagos posteriores”' &&
      vuelve.si === 'Volver a pedirlo' &&
      vuelve.cuerpo?.includes('pone otra vez en la fila'),
    `volver a pedir un papel dice qué pasa (${vuelve.cuerpo})`,
  );
  await tel.fotografia('q5-celular-volver');
}

/**
 * Source text inserted into other expressions that run in the page. It gives undefined when no
 * group has that heading, and `cuantos` turns that into 0.
 */
const GRUPO = `[...document.querySelectorAll('#auditoria-cuerpo details.plegado')]
  .find(uno => uno.querySelector('summary').innerText.includes('Para decidir con'))`;

/** La toma física es del equipo: a quien firma le sale para leer, en «Avance». */
async function laToma(tel: Telefono, cual: string): Promise<void> {
  const tomas = () => tel.textos('#auditoria-cuerpo .tarjeta-toma');
  // Counts lines by the distinct tops of the text's rectangles: tops at 700 and 716 would mean two
  // lines. Slivers up to one pixel wide are ignored, and the width comparison allows one pixel of
  // rounding.
  const pestana = await tel.ver<{ renglones: number; cabe: boolean }>(`(() => {
    const suya = document.querySelector('#auditoria-pestanas [data-pestana="espera"]');
    const letras = document.createRange();
    letras.selectNodeContents(suya);
    const altos = [...letras.getClientRects()].filter(uno => uno.width > 1).map(uno => Math.round(uno.top));
    return { renglones: new Set(altos).size, cabe: suya.scrollWidth <= suya.clientWidth + 1 };
  })()`);
  diceA(
    pestana.renglones === 1 && pestana.cabe,
    `${cual}: «Te espera» en un renglón, dentro de su botón (${JSON.stringify(pestana)})`,
  );
  const enEspera = await tomas();
  diceA(
    enEspera.length === 0,
    `${cual}: al socio que la firma, «Te espera» no le pide contar la toma (${enEspera})`,
  );
  await tel.fotografia(`arreglos4d-celular-te-espera-${cual}`);
  await tel.pica('[data-pestana="avance"]');
  const enAvance = await tomas();
  diceA(
    enAvance.length === 1 &&
      enAvance[0]!.includes('7 de 21 contados') &&
      enAvance[0]!.includes('La cuenta el equipo') &&
      (await tel.textos('.tarjeta-toma button')).length === 0,
    `${cual}: la toma, para leer en «Avance», con cuántos van y sin «Contar» (${enAvance})`,
  );
  await tel.fotografia(`arreglos4d-celular-avance-toma-${cual}`);
  // Returns to the waiting tab because `enUno` looks for its group there right after this method
  // finishes.
  await tel.pica('[data-pestana="espera"]');
}

/** La copia se pone al día mientras se ve; si la persona ya se fue a otra cosa, no se le mueve nada. */
async function alDia(tel: Telefono, cual: string, { servicios, vistas }: Registro): Promise<void> {
  const cuantos = () =>
    tel.ver<number>(`parseInt(${GRUPO}?.querySelector('.cuenta').innerText ?? 0)`);
  // Replaces just the `servicios` entry, found by identity and not by name, so it must be the same
  // object that is inside `vistas`. The rest of the list goes unchanged.
  const llega = (version: number) => {
    const nueva = { ...servicios, version, hora: new Date().toISOString() };
    const todas = vistas.vistas.map(una => (una === servicios ? nueva : una));
    return tel.ver(`varemoEjemploVistas = ${JSON.stringify(todas)}`);
  };
  const antes = await cuantos();
  await llega(OTRA);
  const hecho = await tel.ver('varemoCelular.alDiaLaAbierta()');
  const [luego, [letrero]] = [await cuantos(), await tel.textos('#auditoria-letrero')];
  // The expected drop of two comes from the copy registered under version 7, where two
  // recommendations are no longer waiting. The call must also report `true`, so a count that was
  // right by chance is not enough.
  diceF(
    hecho === true && luego === antes - 2 && letrero?.includes('al día hace un momento'),
    `${cual}: la auditoría abierta se pone al día en su lugar (${antes} → ${luego}; ${letrero})`,
  );
  await tel.ver('scrollTo(0, 0)');
  await tel.fotografia(`forma3-celular-al-dia-${cual}`);

  await llega(OTRA + 1);
  // The update is started without waiting for it, and the 300 ms delay leaves time to change
  // screens meanwhile. The position is noted after moving to the list, so any later scrolling
  // shows up. The delay goes back to 0 at the end so it doesn't slow the next steps.
  const seFue = await tel.ver<{ hecho: boolean; todas: boolean; quieta: boolean }>(`(async () => {
    varemoEjemploDemora = 300;
    const alDia = varemoCelular.alDiaLaAbierta();
    varemoCelular.verTodas();
    const lugar = scrollY;
    const hecho = await alDia;
    varemoEjemploDemora = 0;
    return { hecho, todas: document.querySelector('#p-todas').checkVisibility(), quieta: scrollY === lugar };
  })()`);
  diceF(
    igual(seFue, { hecho: false, todas: true, quieta: true }),
    `${cual}: si mientras baja la copia se va a «Todas», no se toca nada (${JSON.stringify(seFue)})`,
  );
}

/**
 * It is both the version announced by `alDia` and part of the key under which the newer copy is
 * registered, so the two have to match.
 */
const OTRA = 7;

async function enUno(tel: Telefono, cual: string, ejemplo: Registro): Promise<void> {
  await tel.mide(CELULARES[cual]!);
  // `alDia` leaves its own list in this page variable. Clearing it before loading keeps the second
  // phone from starting with the first one's updated copy.
  await tel.ver('varemoEjemploVistas = null');
  await tel.con(ejemplo);
  await abrirla(tel);
  await laToma(tel, cual);

  // Gives `false` if the hint is not the first thing in the group, and its text otherwise, so one
  // comparison checks both place and wording. The scroll leaves the group 150 px below the top
  // when the page has room.
  const asi = await tel.ver(`(() => {
    const grupo = ${GRUPO};
    grupo.open = true;
    scrollBy(0, grupo.getBoundingClientRect().top - 150);
    return grupo.querySelector('.plegado-cuerpo').firstElementChild.matches('.otra-cosa') &&
      grupo.querySelector('.otra-cosa').innerText;
  })()`);
  diceF(
    asi === 'Si prefieres otra cosa, platícalo en tu compu, con tu cuenta de Claude.',
    `${cual}: «Para decidir con “Así”» empieza con qué hacer si prefiere otra cosa (${asi})`,
  );
  await tel.fotografia(`forma3-celular-asi-${cual}`);
  await alDia(tel, cual, ejemplo);

  // `alDia` finishes on the list of audits, so the audit has to be opened again before reaching
  // its notes.
  await abrirla(tel);
  await tel.pica('[data-pestana="notas"]');
  await tel.pica('.resumen-socio button', 'Leerlo');
  const [resumen = ''] = await tel.textos('#nota-cuerpo');
  // The pattern rejects labels such as `P12 · `. The empty default above makes a missing summary
  // fail the first condition instead of throwing.
  diceF(
    resumen.includes('¿Se provisiona al cierre o se revela?') && !/\bP\d+ · /.test(resumen),
    `${cual}: el resumen del socio va sin números de pendientes (${resumen.slice(0, 160)})`,
  );
  await tel.alCentro('#nota-cuerpo li');
  await tel.fotografia(`forma3-celular-resumen-${cual}`);
}

/** Con la letra más grande, una pregunta usa el ancho y se lee desde su título. */
async function enElMasChico(tel: Telefono): Promise<void> {
  await tel.mide(EL_MAS_CHICO);
  await tel.ver(`document.documentElement.dataset.letra = 'mas', varemoCelular.verTodas()`);
  await abrirla(tel);
  await tel.pica('#auditoria-cuerpo .fila button', 'Ver en PDF');
  // Width is measured as a fraction of the window, and the two heights from its top edge, so they
  // can be compared directly.
  const { ancho, titulo, pegado } = await tel.ver<Record<string, number>>(`(() => {
    const pregunta = document.querySelector('#auditoria-cuerpo .pregunta-antes');
    const caja = que => que.getBoundingClientRect();
    return {
      ancho: caja(pregunta.querySelector('p')).width / innerWidth,
      titulo: caja(pregunta.querySelector('strong')).top,
      pegado: caja(pregunta.closest('details').querySelector('summary')).bottom,
    };
  })()`);
  // At 320 px, 0.58 of the width is 185.6 px, the least the question's paragraph may occupy.
  diceF(
    ancho! >= 0.58,
    `a 320 px con la letra más grande, la pregunta de «Ver en PDF» usa ${Math.round(ancho! * 100)} % del ancho`,
  );
  // The title's top must not be above the bottom edge of the group's heading, or the heading would
  // cover it. One pixel is allowed for rounding.
  diceF(
    titulo! >= pegado! - 1,
    `y su título se ve entero, debajo del título de su grupo (${titulo}, ${pegado})`,
  );
  await tel.fotografia('forma3-celular-pregunta-320-letra-mas');
}

export const enVariosCelulares = enUnCelular('en_varios_celulares', diceF, async (tel, dado) => {
  const ejemplo = conCambios(dado, { ...TODO, ...conAsi(LOS_ASI) });
  const clave = deCual(ejemplo.servicios);
  // En la que sigue ya se aplicaron dos.
  const otra = conCambios(dado, { ...TODO, ...conAsi(LOS_ASI.slice(2)) }).copias[clave]!;
  // The key joins the audit's key and the version, as in `…:7`, which ties this copy to the
  // version that `alDia` announces.
  const registro = { ...ejemplo, copiasDeVersion: { [`${clave}:${OTRA}`]: otra } };
  await tel.con(registro);
  await contestar(tel);
  for (const cual of Object.keys(CELULARES)) await enUno(tel, cual, registro);
  // Goes last because it sets the largest letter on the page and doesn't set it back, which would
  // alter the measures and photos of the other phones.
  await enElMasChico(tel);
});
