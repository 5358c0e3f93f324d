// Las auditorías del despacho arriba del alta: unirse a una que lleva otra compu, seguir con su año y no
// darla de alta dos veces con otro nombre. Y la que cambió de lugar.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { conAuditorias, DEL_DESPACHO, EMPRESA } from '../../../photo/ejemplos.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import type { FirmAuditRow, TeamNoteCheck } from '../../cimientos/nucleo/comun/alta.ts';
import { carpetaPasajera } from '../../cimientos/nucleo/principal/archivos.ts';
import { foto as deLigas } from '../../fuentes/ligas/principal/ejemplo.ts';
import { foto as deLaLista } from './principal/ejemplo.ts';

const LAURA = 'Laura Medina';
const IRENE = 'Irene Soto';
const EJEMPLO = 'Empresa Ejemplo, S.A. de C.V.';
const fila = (
  nombre: string,
  ejercicio: string,
  personas: string[],
  identidad = nombre,
): FirmAuditRow => ({
  nombre,
  identidad,
  ejercicio,
  personas,
  mia: false,
  trabajo: null,
  carpetas: [
    {
      rel: `Clientes/${identidad}/Equipo ${ejercicio}`,
      nombre: `Equipo ${ejercicio}`,
      lugar: `OneDrive › Clientes › ${identidad}`,
    },
  ],
});
const FILAS = [
  fila(EJEMPLO, '2026', [LAURA], 'Empresa Ejemplo'),
  fila('Comercial Muestra', '2025', [IRENE]),
  fila('Distribuidora Modelo', '2026', [LAURA, IRENE]),
];

const DE_MICROSOFT = { aplicacion: 'ejemplo', directorio: 'ejemplo' };

const renglon = (nombre: string) =>
  `[...document.querySelectorAll('.del-despacho')].find(una => una.querySelector('strong').textContent === ${JSON.stringify(nombre)})`;
const boton = (en: string, rotulo: string) =>
  `[...document.querySelectorAll('${en} button')].find(b => b.textContent === '${rotulo}' && b.checkVisibility())`;

/** Lo que dice el pie, y si ya se puede continuar. */
const elPie = ({ js }: Marco) =>
  js(() => ({
    estado: document.getElementById('alta-estado')!.textContent,
    sigue: document.getElementById('alta-continuar')!.ariaDisabled !== 'true',
  }));

async function laLista(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, revisa, foto } = marco;
  await clicEn('#nueva-auditoria');
  await hasta(`document.querySelectorAll('.del-despacho').length === ${FILAS.length + 1}`);
  const { titulo, filas, arriba } = await js(() => {
    const caja = document.getElementById('alta-arriba')!;
    return {
      titulo: caja.querySelector('h2')!.textContent,
      arriba:
        caja.getBoundingClientRect().bottom <
        document.querySelector('.alta-nombre')!.getBoundingClientRect().top,
      filas: [...caja.querySelectorAll('.del-despacho')].map(una =>
        [...una.querySelectorAll('strong, .nota, button')].map(uno => uno.textContent).join(' | '),
      ),
    };
  });
  const esperadas = [
    'Comercial Muestra | 2025 · La lleva Irene Soto | Seguir con 2026 | Unirme',
    `${EMPRESA} | 2026 · Ya está en esta compu | Abrirla`,
    'Distribuidora Modelo | 2026 · La llevan Laura Medina e Irene Soto | Unirme',
    `${EJEMPLO} | 2026 · La lleva Laura Medina | Unirme`,
  ];
  dice(
    arriba &&
      titulo === 'Las auditorías de tu despacho' &&
      JSON.stringify(filas) === JSON.stringify(esperadas),
    `arriba del nombre, las auditorías de tu despacho: quién lleva cada una y sus botones (${filas.join(' || ')})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`la lista de las auditorías del despacho${sufijo}`);
    await foto(`p-alta-despacho${sufijo}`);
  });
}

/** La tarjeta con que se une a una, y lo que cambia en el formulario. */
const laUnion = (marco: Marco) =>
  marco.js(() => {
    const caja = document.querySelector<HTMLElement>('#alta-union')!;
    const limpio = (uno: Element | null | undefined) =>
      uno?.checkVisibility() ? uno.textContent!.replace(/\s+/g, ' ').trim() : '';
    const textos = (cual: string) => [...caja.querySelectorAll(cual)].map(limpio).filter(Boolean);
    const equipo = document.querySelector('#alta [data-campo="equipo"] .mensaje-campo');
    return {
      tono: caja.querySelector('section')?.dataset.tono,
      titulo: limpio(caja.querySelector('h2')),
      texto: limpio(caja.querySelector('section > .nota')),
      carpeta: limpio(caja.querySelector('.carpeta-nombre')),
      lugar: limpio(caja.querySelector('.carpeta-donde p')),
      chips: textos('.chip').join(),
      botones: textos('button').join(),
      lista: document.getElementById('alta-arriba')!.checkVisibility(),
      estado: document.getElementById('alta-estado')!.textContent!,
      sigue: document.getElementById('alta-continuar')!.ariaDisabled !== 'true',
      equipo: limpio(equipo),
    };
  });

/** De escoger su carpeta del equipo a la buena, por todo lo que puede pasar en medio. */
async function unirse(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, picar, pon, revisa, foto } = marco;
  const casa = carpetaPasajera();
  const carpeta = (...partes: string[]) => {
    const ruta = join(casa, 'OneDrive - Despacho Ejemplo', 'Clientes', ...partes);
    mkdirSync(ruta, { recursive: true });
    return ruta;
  };
  const suEquipo = carpeta('Empresa Ejemplo', 'Equipo 2026');
  const carpetas = {
    cliente: carpeta('Empresa Ejemplo', 'Cliente 2026'),
    legajo: carpeta('Empresa Ejemplo', 'Legajo 2025'),
  };
  const yaEsta = (estado: string) =>
    hasta(`document.querySelector('#alta-union section')?.dataset.estado === '${estado}' &&
      !document.querySelector('#alta-estado').textContent.startsWith('Revisando')`);
  const arriba = () => js(`document.getElementById('vista-alta').scrollTo(0, 0)`);

  await picar(`${renglon(EJEMPLO)}.querySelector('button')`);
  await yaEsta('elegir');
  await clicEn('#alta-union summary');
  const elegir = await laUnion(marco);
  dice(
    elegir.texto.startsWith(`Elige su carpeta del equipo: la misma que usa ${LAURA}`) &&
      elegir.carpeta === 'Equipo 2026' &&
      elegir.lugar === 'en OneDrive › Clientes › Empresa Ejemplo' &&
      elegir.botones === 'Ya no unirme,Elegir su carpeta del equipo' &&
      elegir.estado === 'Falta su carpeta del equipo' &&
      !elegir.sigue &&
      !elegir.lista,
    `unirse: dice cuál es su carpeta del equipo y dónde está (${JSON.stringify(elegir)})`,
  );
  const falta = await js(
    () => document.querySelector('#alta-union .alta-pregunta-cuerpo > .nota')?.textContent,
  );
  marco.crearDice('arreglos4d')(
    falta?.includes('todavía no la eliges en esta compu'),
    `al unirse, la carpeta del equipo dice que todavía no se elige (${falta})`,
  );
  await revisa('unirse: elegir su carpeta del equipo');
  await foto('p-union-elegir');

  const nota: TeamNoteCheck = { estado: 'otra_carpeta', otras: ['Distribuidora Modelo'] };
  pon(deLaLista, { nota, elegida: carpeta('Distribuidora Modelo', 'Equipo 2026') });
  await picar(boton('#alta-union', 'Elegir su carpeta del equipo'));
  await yaEsta('otra_carpeta');
  const otra = await laUnion(marco);
  dice(
    otra.tono === 'error' &&
      otra.texto ===
        `Ésa no es su carpeta del equipo: ahí está la de “Distribuidora Modelo”. Elige la que usa ${LAURA}.` &&
      otra.equipo === `No es la carpeta del equipo de “${EJEMPLO}” 2026.` &&
      otra.carpeta === 'Equipo 2026' &&
      !otra.sigue,
    `con la de otra auditoría no deja seguir, y lo dice también en su tarjeta (${JSON.stringify(otra)})`,
  );
  await enLasDos(marco, async sufijo => {
    await arriba();
    await revisa(`unirse: otra carpeta${sufijo}`);
    await foto(`p-union-otra${sufijo}`);
  });

  // Mientras se lee lo que dejó su equipo.
  let llega = (_: TeamNoteCheck) => {};
  pon(deLaLista, {
    elegida: suEquipo,
    nota: new Promise(listo => {
      llega = listo;
    }),
  });
  await picar(boton('#alta-union', 'Elegir su carpeta del equipo'));
  await hasta(`document.querySelector('#alta-union section').dataset.estado === 'buscando'`);
  const buscando = await laUnion(marco);
  const quietos = await js<string[]>('EsperaViva.quietos()');
  dice(
    buscando.texto === 'Revisando en esa carpeta lo que dejó tu equipo…' &&
      buscando.estado === 'Revisando su carpeta del equipo…' &&
      !buscando.sigue &&
      quietos.length === 0,
    `mientras la revisa, lo dice con su círculo que gira (${JSON.stringify(buscando)} ${quietos})`,
  );
  await revisa('unirse: revisando la carpeta del equipo');
  await foto('unirse14-unirme-revisando');

  pon(deLaLista, { nota: { estado: 'no_llega' } });
  llega({ estado: 'no_llega' });
  await yaEsta('no_llega');
  const noLlega = await laUnion(marco);
  dice(
    noLlega.tono === 'espera' &&
      noLlega.texto.includes(
        'todavía no llega a tu compu: OneDrive no termina de bajarlo, o su compu aún no lo deja. Espera un momento y pica “Reintentar”',
      ) &&
      noLlega.botones === 'Ya no unirme,Elegir otra carpeta,Reintentar' &&
      noLlega.estado === 'Esperando lo que dejó tu equipo' &&
      !noLlega.sigue,
    `lo que dejó su equipo y no ha llegado se espera, en amarillo (${JSON.stringify(noLlega)})`,
  );
  await revisa('unirse: la nota todavía no llega');
  await foto('p-union-no-llega');

  pon(deLaLista, { nota: { estado: 'bajando' } });
  await picar(boton('#alta-union', 'Reintentar'));
  await yaEsta('bajando');
  const bajando = await laUnion(marco);
  dice(
    bajando.tono === 'espera' && bajando.texto.startsWith('OneDrive todavía está bajando'),
    `y lo que OneDrive está bajando, también (${bajando.texto})`,
  );
  await foto('p-union-bajando');

  const vista = { preparada: true, visitas: true, hechos: 3, carpetas };
  pon(deLaLista, { nota: { estado: 'ok', vista } });
  await picar(boton('#alta-union', 'Reintentar'));
  await hasta(`document.querySelector('#alta-estado').textContent.startsWith('Todo listo')`);
  const buena = await laUnion(marco);
  const alta = await js(() => window.formularioDelAlta());
  dice(
    buena.titulo === `Te unes a “${EJEMPLO}” 2026` &&
      buena.texto.startsWith(
        'Ésa es su carpeta del equipo. Al continuar, Varemo trae lo que ya decidieron',
      ) &&
      buena.chips === 'Ya preparada,Visitas decididas,3 papeles hechos' &&
      buena.carpeta === '' &&
      buena.sigue,
    `con su carpeta del equipo, la buena, ya se puede continuar (${JSON.stringify(buena)})`,
  );
  dice(
    alta.empresa === EJEMPLO &&
      alta.identidad === 'Empresa Ejemplo' &&
      alta.ejercicio === '2026' &&
      alta.equipo === suEquipo &&
      alta.cliente === carpetas.cliente &&
      alta.legajo === carpetas.legajo,
    `va con su nombre exacto, el de siempre, y las carpetas que ya usa su equipo (${alta.empresa}, ${alta.identidad})`,
  );
  await arriba();
  await revisa('unirse: su carpeta del equipo, la buena');
  await foto('p-union-ok');
  await conectar(marco);

  await picar(boton('#alta-union', 'Ya no unirme'));
  const fuera = await hasta(`document.getElementById('alta-arriba').checkVisibility() &&
    !document.getElementById('alta-union').checkVisibility() && !formularioDelAlta().empresa`);
  dice(fuera, '«Ya no unirme» regresa a la lista, con el nombre vacío');

  pon(deLaLista, { equipo: suEquipo });
  await picar(`${renglon(EJEMPLO)}.querySelector('button')`);
  dice(
    await hasta(`formularioDelAlta().equipo === ${JSON.stringify(suEquipo)} &&
      document.querySelector('#alta-union section').dataset.estado === 'ok'`),
    'la que está en el mismo lugar de tu OneDrive se escoge sola',
  );
  await picar(boton('#alta-union', 'Ya no unirme'));
  await hasta('!formularioDelAlta().empresa');
}

/** A esta compu le falta entrar al OneDrive del despacho: se conecta desde la tarjeta del equipo. */
async function conectar(marco: Marco): Promise<void> {
  const { js, hasta, lee, picar, pon, revisa, foto } = marco;
  const dice = marco.crearDice('unirse14');
  const AVISO = '#alta [data-campo="equipo"] .alta-aviso';
  const alCentro = () =>
    js(
      cual =>
        document.querySelector(cual)!.scrollIntoView({ block: 'center', behavior: 'instant' }),
      AVISO,
    );
  pon(deLigas, { estado: { ...DE_MICROSOFT, conectado: false } });
  await js(`document.getElementById('alta-ejercicio').dispatchEvent(new Event('input'))`);
  await hasta(`document.querySelector('${AVISO} button')?.checkVisibility()`);
  await alCentro();
  const falta = await lee(AVISO);
  dice(
    falta?.texto.includes('Falta conectar el OneDrive del despacho en esta compu') &&
      falta.texto.includes('Puedes seguir así') &&
      !falta.texto.includes('Tu cuenta') &&
      JSON.stringify(falta.botones) === '[["Conectar ahora","principal"]]',
    `sin el OneDrive del despacho, se conecta ahí mismo (${JSON.stringify(falta)})`,
  );
  await revisa('el alta, con «Conectar ahora»');
  await foto('unirse14-unirme-conectar');

  await picar(boton(AVISO, 'Conectar ahora'));
  await hasta(`document.querySelector('${AVISO} .codigo-grande')`);
  await alCentro();
  const codigo = await lee(AVISO);
  dice(
    /escribe este código.* [A-Z0-9]{4}-?[A-Z0-9]{4,5}/.test(codigo?.texto ?? '') &&
      codigo?.botones.map(([texto]) => texto).join() === 'Copiar el código,Abrir la página',
    `con el código que pide Microsoft (${JSON.stringify(codigo)})`,
  );
  await revisa('el alta, con el código de Microsoft');
  await foto('unirse14-unirme-conectar-codigo');
  pon(deLigas, { estado: { ...DE_MICROSOFT, conectado: true } });
  await js(() => window.acaboLaConexion(null));
  dice(
    await hasta(`!document.querySelector('${AVISO}').checkVisibility()`),
    'ya conectado, no queda nada que avisar',
  );
  await js(`document.getElementById('vista-alta').scrollTo(0, 0)`);
}

/** Escribe un nombre, y contesta cómo queda la pregunta de si es la misma. */
async function escribir(marco: Marco, nombre: string, hasta: string) {
  const { js } = marco;
  await js(dicho => {
    for (const [id, valor] of Object.entries({ 'alta-ejercicio': '2026', 'alta-empresa': dicho })) {
      const campo = document.getElementById(id) as HTMLInputElement;
      campo.value = valor;
      campo.dispatchEvent(new Event('input'));
    }
  }, nombre);
  await marco.hasta(hasta);
  await js(() => document.getElementById('alta-empresa')!.scrollIntoView({ block: 'center' }));
  return { ...(await marco.lee('#alta-parecida')), ...(await elPie(marco)) };
}

const PREGUNTA = `document.getElementById('alta-parecida').checkVisibility()`;
const preguntaPor = (titulo: string) =>
  `${PREGUNTA} && document.getElementById('alta-parecida-titulo').textContent === '${titulo}'`;
const CONTESTA = 'Contesta si es la misma auditoría';

/** Casi el mismo nombre: de una del despacho, de una de esta compu y de otro año. */
async function casiIgual(marco: Marco): Promise<void> {
  const { dice, hasta, lee, js, picar, revisa, foto } = marco;
  const botonesDe = (que: { botones?: unknown }) => JSON.stringify(que.botones);
  const SOLO = 'Sólo cambia un acento, un punto, una coma o el tipo de sociedad.';

  const suya = await escribir(
    marco,
    'Empresa Ejemplo SA de CV',
    preguntaPor('¿Es la misma que lleva tu despacho?'),
  );
  dice(
    suya.texto?.includes(
      `Se parece a “${EJEMPLO}” 2026, que ya lleva tu despacho (la lleva ${LAURA}). ${SOLO}`,
    ) &&
      botonesDe(suya) === '[["No, es otra",""],["Unirme","principal"]]' &&
      !suya.sigue &&
      suya.estado === CONTESTA,
    `casi el nombre de una que lleva tu despacho: pregunta antes de hacer otra (${JSON.stringify(suya)})`,
  );
  await revisa('el nombre casi igual, del despacho');
  await foto('p-casi-despacho');
  await picar(boton('#alta-parecida', 'No, es otra'));
  dice(
    await hasta(
      `!${PREGUNTA} && document.getElementById('alta-estado').textContent !== '${CONTESTA}'`,
    ),
    '«No, es otra» la deja dar de alta aparte',
  );

  const mia = await escribir(
    marco,
    EMPRESA.replace('S.A. de C.V.', 'SA de CV'),
    preguntaPor('¿Es la misma que ya tienes?'),
  );
  dice(
    mia.texto?.includes('ya está en esta compu') &&
      mia.texto.includes('así no quedan dos carpetas de la misma empresa') &&
      botonesDe(mia) === '[["No, es otra",""],["Abrirla","principal"]]',
    `el de una de esta compu: ofrece abrirla (${mia.texto})`,
  );
  await foto('p-casi-compu');

  const deOtroAnio = await escribir(
    marco,
    'Comercial Muestra, S.A. de C.V.',
    preguntaPor('¿Es la misma empresa?'),
  );
  dice(
    deOtroAnio.texto?.includes(
      `Se parece a “Comercial Muestra” 2025, que llevó tu despacho (la lleva ${IRENE}).`,
    ) &&
      deOtroAnio.texto.includes('sigue con su nombre exacto: así sus años quedan juntos') &&
      botonesDe(deOtroAnio) === '[["No, es otra",""],["Seguir con 2026","principal"]]',
    `el de otro año: ofrece seguir con su nombre exacto (${deOtroAnio.texto})`,
  );
  await revisa('el nombre casi igual, de otro año');
  await foto('p-casi-anio');
  await picar(boton('#alta-parecida', 'Seguir con 2026'));
  const sigue = await hasta(`!${PREGUNTA} && formularioDelAlta().empresa === 'Comercial Muestra'`);
  const { empresa, ejercicio } = await js(() => window.formularioDelAlta());
  dice(sigue, `y así sigue, sin volver a preguntar: ${empresa} ${ejercicio}`);

  const nueva = 'Empresa Nueva Ejemplo, S.A. de C.V.';
  // Lo que se leía de la de antes sigue hasta que se revisa ésta.
  const yaEsDeEsta = `document.getElementById('alta-mensaje-nombre').textContent.includes('(“${nueva.slice(0, -1)}”)')`;
  await escribir(marco, nueva, yaEsDeEsta);
  const punto = await lee('#alta-mensaje-nombre');
  const trabajo = await lee('#alta [data-campo="trabajo"] .carpeta-nombre');
  dice(
    punto?.texto ===
      `La auditoría se llama como la escribiste. Su carpeta va sin el punto del final (“${nueva.slice(0, -1)}”): Windows no deja que el nombre de una carpeta termine en punto.` &&
      trabajo?.texto === nueva.slice(0, -1),
    `el punto del final se queda en el nombre y no en su carpeta (${punto?.texto} ${trabajo?.texto})`,
  );
  await revisa('el punto del final');
  await foto('p-punto-final');

  await js(() => document.getElementById('vista-alta')!.scrollTo(0, 0));
  await picar(`${renglon('Comercial Muestra')}.querySelector('button')`);
  await hasta(`formularioDelAlta().empresa === 'Comercial Muestra'`);
  const otroAnio = await js(() => window.formularioDelAlta());
  dice(
    otroAnio.ejercicio === '2026' && !otroAnio.union,
    `«Seguir con 2026» de la lista: el mismo nombre en el año que sigue (${otroAnio.empresa} ${otroAnio.ejercicio})`,
  );
}

export const despacho = recorrido({ nombre: 'despacho', etiqueta: 'p' }, async marco => {
  const { js, pon, parte } = marco;
  pon(deLaLista, { delDespacho: FILAS, equipo: null });
  pon(deLigas, { estado: { ...DE_MICROSOFT, conectado: true } });
  await conAuditorias(js, DEL_DESPACHO.slice(0, 1));
  await parte('la lista', () => laLista(marco));
  await parte('unirse', () => unirse(marco));
  await parte('el nombre casi igual', () => casiIgual(marco));

  await js(suya => window.abrirAltaCon(suya, { seMudo: true }), {
    empresa: 'Comercial Muestra',
    ejercicio: '2026',
  });
  await marco.hasta(`document.getElementById('alta-estado').textContent.startsWith('Falta')`);
  await marco.revisa('una que cambió de lugar');
  await marco.foto('despacho-mudada');
  await js("mostrar('asistente')");

  pon(deLigas, { estado: { ...DE_MICROSOFT, conectado: false } });
  await enSuParte(marco, 'OneDrive del despacho', 'Conectar OneDrive', async () => {
    await marco.revisa('el OneDrive del despacho, en tu cuenta');
    await marco.foto('despacho-onedrive');
  });
});
