// Lo que se corrige contra la evidencia: la tarjeta que avisa, su plática, lo que espera al socio que firma y
// cómo lo decide, qué tanto aciertan los avisos, y la nota con que se aprueba un papel.

import { QUIENES, sostenido } from '../../../photo/ejemplo_sostenido.ts';
import { forma } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { dice as dijo, leePorConfirmar, propone, yaSePlatico } from '../../../photo/platica.ts';
import { foto as delChat } from '../../asistente/chat/principal/ejemplo.ts';
import { foto as deClaude } from '../../compu/claude/principal/ejemplo.ts';
import type { CorreccionParaPlaticar } from '../platicas/comun/asunto.ts';
import { tarjetaDe } from '../tarjetas/principal/leer.ts';
import { foto as deCorrecciones } from './principal/ejemplo.ts';

const QUIEN = 'Ana Ruiz';
const QUITA = 'Quita de la conciliación de enero la partida de 10,000.00: ya se cobró.';
const DE_ENERO = {
  tipo: 'documento',
  texto: 'El estado de cuenta de enero no trae ese cobro: llega hasta el 3 de febrero.',
  fuente: 'Estado de cuenta de enero, página 2',
};
const TARJETA = {
  id: 'Q60',
  tipo: 'aviso',
  estado: 'abierta',
  de: QUIEN,
  correccion: 'C3',
  titulo: 'Aviso: Quita la partida en conciliación',
  que: QUITA,
  aviso: DE_ENERO,
  pregunta: 'Lo que pediste choca con la evidencia: ¿te quedas con lo que dice?',
  recomendacion: 'Me quedo con lo que dice la evidencia: la retiro.',
  fuente: 'Bancos/Estado de cuenta enero.pdf',
};
const SUYA: CorreccionParaPlaticar = {
  id: 'C3',
  para: 'persona',
  que: QUITA,
  aviso: DE_ENERO,
  tarjeta: 'Q60',
  cabeza: 'C3 · Corrección a un papel · Revisión de bancos · rubro 500',
};
const DE_HECHOS: CorreccionParaPlaticar = {
  id: 'C8',
  para: 'socio',
  deHechos: true,
  que: 'El depósito de mayo es un préstamo del accionista.',
  cabeza: 'C8 · Corrección a un papel · Revisión de bancos · rubro 500',
};
const SIN_CONVENIO = 'Sin el convenio no hay cobro probable: va la estimación completa.';
const CON_PENDIENTES =
  'Por qué lo apruebas con sus pendientes abiertos, en una línea: queda con tu aprobación y el asistente la revisa…';

const ESPERAN = '#sostenido-filas';
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

export const correcciones = recorrido({ nombre: 'correcciones' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto, pon, parte } = marco;
  const alPrincipio = (donde: string) =>
    js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), donde);
  const seVe = (id: string) => hasta(`document.getElementById('${id}').checkVisibility()`);
  const seFue = (id: string) => hasta(`!document.getElementById('${id}').checkVisibility()`);
  const platicar = (correccion: CorreccionParaPlaticar) =>
    js((cual: CorreccionParaPlaticar) => window.platicar({ correccion: cual }), correccion);
  const cerrar = async () => {
    await clicEn('#aclaracion-cerrar');
    await seFue('aclaracion');
  };
  const escribir = (razon: string) =>
    js(que => {
      const caja = document.querySelector<HTMLTextAreaElement>('#platica-razon')!;
      caja.value = que;
      caja.dispatchEvent(new Event('input', { bubbles: true }));
    }, razon);
  /** Los que deciden; los de leer más, no. */
  const queDeciden = async () =>
    ((await lee(ESPERAN))?.botones ?? [])
      .map(([texto]) => texto)
      .filter(texto => !/^(?:Ver (?:más|menos|\d+ más)|Abrir todo|Cerrar todo)$/.test(texto));
  await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);

  await parte('la tarjeta', async () => {
    await panel({ preguntas: [tarjetaDe(TARJETA)] });
    const suya = '#mensajes [data-id="Q60"]';
    await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), suya);
    const tarjeta = await js(cual => {
      const textos = (que: string) =>
        [...document.querySelectorAll<HTMLElement>(`${cual} ${que}`)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.trim());
      return {
        titulo: textos('.pregunta-titulo')[0],
        texto: textos('.pregunta-texto')[0],
        partes: textos('dt').map(uno => uno.replace(/:$/, '')),
      };
    }, suya);
    dice(
      tarjeta.titulo === 'Tu corrección choca con la evidencia' &&
        tarjeta.texto === '¿Te quedas con lo que dice la evidencia?',
      `lo que choca sale como tarjeta, en el chat: ${tarjeta.titulo}`,
    );
    dice(
      igual(tarjeta.partes, [
        'Lo que pediste',
        'Por qué choca',
        'Dónde se ve',
        'Para que entre',
        'Fuente',
      ]),
      `lo que se pidió, por qué choca, dónde se ve, qué le falta para entrar y su fuente: ${tarjeta.partes.join(', ')}`,
    );
    const botones = await lee(`${suya} .pregunta-botones`);
    dice(
      igual(botones?.botones, [
        ['Así', 'principal'],
        ['Platicarlo', ''],
      ]),
      '🔒 dos botones: “Así” se queda con la evidencia, que es lo recomendado, y “Platicarlo”',
    );
    await revisa('la tarjeta de una corrección que choca');
    await clicEn('#agrandar-chat');
    dice(
      await hasta(`!document.querySelector('${suya} .cortado')`),
      'con el chat grande se lee entera, sin “Ver más”',
    );
    await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), suya);
    await foto('aviso-correccion');
    await clicEn('#agrandar-chat');
    await clicEn(`${suya} .pregunta-botones .boton-acento`);
    await clicEn(`${suya} .pregunta-quita .boton-acento`);
  });

  await parte('la nota al aprobar', async () => {
    await panel({ preguntas: [] });
    await clicEn('#lista-revisar .plegable-boton');
    await clicEn('#revisar-filas [data-estado="listo"] .boton-acento');
    await seVe('aprobar');
    const letrero = await js(() => {
      const escribe = (id: string, texto: string) => {
        const caja = document.querySelector<HTMLTextAreaElement>(`#${id}`)!;
        caja.value = texto;
        caja.dispatchEvent(new Event('input', { bubbles: true }));
        return caja.placeholder;
      };
      escribe('aprobar-quien', 'Jorge Medina');
      return escribe('aprobar-nota', 'Falta cruzar el saldo de junio contra el estado de cuenta.');
    });
    dice(
      letrero === CON_PENDIENTES,
      `“Aprobar” lleva la nota de la revisión, que le llega al asistente; con pendientes abiertos, su razón: ${letrero.slice(0, 60)}…`,
    );
    await revisa('la nota al aprobar un papel');
    await js(() => document.querySelector('#aprobar-nota')!.scrollIntoView({ block: 'center' }));
    await foto('aprobar-nota');
    await clicEn('#aprobar .hoja-cabeza [aria-label="Cerrar"]');
    await seFue('aprobar');
    await js('cerrarTodo()');
  });

  // Lo que se contesta espera unos segundos, y sale junto.
  dice(
    await hasta(
      `mandadosEnFoto.some(({ texto }) => texto.includes('[Q60]') && texto.includes('Me quedo con lo que dice la evidencia'))`,
    ),
    '“Así” se queda con la evidencia, y el asistente se entera',
  );
  await js(() => window.alEventoChat({ type: 'result' }));

  await parte('la plática de quien la pidió', async () => {
    yaSePlatico(marco, [
      dijo('tuya', 'Sí se cobró: el banco devolvió el cheque y lo abonó otra vez.'),
      dijo(
        'suya',
        'Abrí el aviso de devolución que subiste: el banco devolvió el cheque el 28 de enero y lo abonó otra vez el 3 de febrero.\n\nLo que pediste ya tiene con qué sostenerse.',
      ),
    ]);
    await platicar(SUYA);
    const entra = await propone(marco, 'concluir_correccion', {
      resultado: 'fundamento',
      texto: 'Entra con el aviso de devolución del banco.',
      fuente: 'Aviso de devolución del banco.pdf',
      lugar: 'página 1',
      dice: 'El banco devolvió el cheque el 28 de enero y lo abonó otra vez el 3 de febrero.',
    });
    dice(
      entra.titulo === 'Platicar la corrección' &&
        entra.pregunta.startsWith('¿Así queda? Entra con tu fundamento') &&
        entra.aviso.includes('Aviso de devolución del banco.pdf (página 1)') &&
        entra.razon === null &&
        entra.botones.at(-1)?.[0] === 'Sí, así queda',
      `con un fundamento que el asistente abrió, entra: ${entra.aviso.slice(0, 70)}…`,
    );
    await foto('correccion-platica-fundamento');
    pon(deCorrecciones, { concluidas: [] });
    await clicEn('#platica-si');
    await seFue('aclaracion');
    const [suya, ...mas] = deCorrecciones.concluidas;
    dice(
      mas.length === 0 &&
        suya?.resultado === 'fundamento' &&
        suya.fuente === 'Aviso de devolución del banco.pdf' &&
        suya.quien === QUIEN,
      `y queda con su fundamento y su nombre: ${suya?.quien}`,
    );

    yaSePlatico(marco, [
      dijo('tuya', 'No tengo el papel: me lo dijeron en tesorería.'),
      dijo(
        'suya',
        'Sin un documento o la norma no lo puedo comprobar, y la evidencia dice que se cobró en febrero.\n\nSi insistes, no se aplica: lo decide el socio, con tu razón a la vista.',
      ),
    ]);
    await platicar(SUYA);
    const insiste = await propone(marco, 'concluir_correccion', {
      resultado: 'insiste',
      texto: 'Quita la partida: ya se cobró.',
    });
    dice(
      insiste.pregunta.startsWith('¿Insistes?') &&
        insiste.aviso.includes('no se aplica: lo decide el socio') &&
        insiste.razon !== null &&
        insiste.botones.at(-1)?.[0] === 'Insisto: que lo decida el socio',
      '🔒 sin fundamento se puede insistir, con su razón: no se aplica hasta que lo decida el socio',
    );
    await revisa('insistir en una corrección');
    await foto('correccion-platica-insiste');
    pon(deCorrecciones, { concluidas: [] });
    await escribir('Porque sí.');
    await clicEn('#platica-si');
    const { mensaje } = await leePorConfirmar(marco);
    dice(
      deCorrecciones.concluidas.length === 0 && mensaje.startsWith('Escribe tu razón'),
      '🔒 “Porque sí” no es una razón: no se anota nada',
    );
    await cerrar();
  });

  await parte('lo que espera al socio', async () => {
    const como = (quien: keyof typeof QUIENES) =>
      panel({ preguntas: [], correcciones: sostenido(QUIENES[quien]) });
    await como('encargada');
    await clicEn('#aviso-socio .aviso-cabeza');
    const arriba = await lee('#aviso-socio');
    dice(
      arriba?.texto.startsWith('Una corrección espera al socio') &&
        arriba.texto.includes('lo demás sigue') &&
        arriba.botones.some(([texto]) => texto === 'Verlo'),
      `arriba del panel, lo que espera al socio, que no detiene lo demás: ${arriba?.texto}`,
    );
    await clicEn('#aviso-socio .aviso-botones button');
    await seVe('sostenido-espera');
    const filas = await lee(ESPERAN);
    const nota = () => lee('#sostenido-espera-nota');
    dice(
      filas?.texto.includes('El cliente firmó un convenio de pago') &&
        (await queDeciden()).length === 0 &&
        (await nota())?.texto.includes('lo decida el socio'),
      '🔒 quien lleva la auditoría ve lo que espera al socio, sin botones: lo decide él, desde su cuenta',
    );
    await alPrincipio('#lista-sostenido');
    const aire = await js(cual => {
      const [parrafo, tarjetas] = ['#sostenido-espera-nota', cual].map(uno =>
        document.querySelector(uno)!.getBoundingClientRect(),
      );
      const cuerpo = document.querySelector('#cuerpo-sostenido')!;
      return {
        hay: Math.round(tarjetas!.top - parrafo!.bottom),
        deSiempre: Number.parseFloat(getComputedStyle(cuerpo).rowGap),
      };
    }, ESPERAN);
    dice(
      (await nota())?.texto.endsWith('Lo demás sigue.') && Math.abs(aire.hay - aire.deSiempre) <= 2,
      `entre “…Lo demás sigue.” y su tarjeta, el aire de las secciones (${aire.hay} px de ${aire.deSiempre})`,
    );
    await revisa('lo que espera al socio, para quien lleva la auditoría');
    await foto('espera-socio-encargado');

    await como('otroSocio');
    await alPrincipio('#lista-sostenido');
    const otra = (await nota())?.texto;
    dice(
      (await queDeciden()).length === 0 &&
        otra?.includes('lo decida el socio que firma esta auditoría (Jorge Medina)'),
      `🔒 otro socio del despacho no decide: sin botones, y dice quién: ${otra?.slice(0, 90)}…`,
    );
    await foto('espera-socio-otro-socio');

    await como('socioQueFirma');
    await alPrincipio('#lista-sostenido');
    const deciden = await queDeciden();
    const suya = (await nota())?.texto;
    const decide = await lee('#aviso-socio');
    dice(
      deciden.length > 0 &&
        deciden.every(texto => texto === 'Platicarlo') &&
        suya?.includes('platicándolo') &&
        suya.includes('tu razón y tu cuenta') &&
        decide?.texto.startsWith('Te espera una decisión como socio') &&
        decide.botones.some(([texto]) => texto === 'Decidir'),
      '🔒 al socio que firma, sólo “Platicarlo”: también él lo decide platicando y lo confirma con su razón y su cuenta; arriba, “Decidir”',
    );
    const [C6] = await js(cual => {
      const suyas = [...document.querySelectorAll(`${cual} > .fila-lista`)];
      return suyas
        .filter(una => una.textContent!.includes('C6 ·'))
        .map(una => {
          // Lo que está detrás de «Ver más» también es suyo.
          return { chip: una.querySelector('.chip')?.textContent, texto: una.textContent! };
        });
    }, ESPERAN);
    dice(
      C6?.chip === 'Espera la prueba del cliente' &&
        C6.texto.includes('Se le pidió la prueba al cliente:El contrato del préstamo de mayo') &&
        C6.texto.includes('(S7 en la lista del cliente)'),
      'de lo de hechos, la prueba que el socio le pidió al cliente',
    );
    await clicEn('#sostenido-socio .sub-boton');
    const titulos = await js(() =>
      [...document.querySelectorAll('#sostenido-carta .titulo')].map(uno =>
        uno.textContent!.trim(),
      ),
    );
    dice(
      titulos[0] === 'Lo que se sostuvo contra un aviso en el ejercicio 2026' &&
        titulos[1]?.startsWith('C4 ·') &&
        titulos[2]?.startsWith('C6 ·'),
      `la lista del socio: primero lo que lo espera y luego lo que espera la prueba del cliente: ${titulos.slice(1, 3).join(' | ')}`,
    );
    const LARGO =
      /(sin su “Ver más”|“cortado” que se ve completo).*\(#(sostenido-|cuerpo-sostenido|lista-sostenido)/;
    await enLasDos(marco, async sufijo => {
      for (const quien of ['encargada', 'socioQueFirma'] as const) {
        await como(quien);
        const largos = await forma(js, LARGO);
        const carta = await js(() => {
          const cuantos = (que: string) =>
            [...document.querySelectorAll(`#sostenido-carta ${que}`)].filter(uno =>
              uno.checkVisibility(),
            ).length;
          return { renglones: cuantos('.renglon-carta'), cortes: cuantos('.ver-mas-parrafo') };
        });
        marco.crearDice('arreglos8')(
          largos.length === 0 && carta.renglones > 0 && carta.cortes > 0,
          `lo que espera al socio, como ${quien}${sufijo}: su carta y su nota, cortadas con “Ver más” ${JSON.stringify(carta)} ${largos.join(' | ')}`,
        );
      }
      await alPrincipio('#lista-sostenido');
      await revisa(`lo que espera al socio que firma${sufijo}`);
      await foto(`espera-socio${sufijo}`);
      await alPrincipio('#sostenido-socio');
      await foto(`sostenido-socio${sufijo}`);
    });
    pon(delChat, { copiado: null });
    await clicEn('#cuerpo-sostenido-socio .bloque-botones button');
    await hasta(`document.getElementById('sostenido-mensaje').textContent`);
    const copiado = delChat.copiado?.texto ?? '';
    dice(
      [
        'Insistió sin fundamento:',
        'Su fundamento:',
        'Lo autorizó el socio:',
        'Lo platicó con el socio:',
        'falta saber cuánto',
        'y el banco la lee en el estado de resultados.',
        'NIA 500 Revisada, párrafo 7',
      ].every(dicho => copiado.includes(dicho)),
      'y se copia entera: los fundamentos, lo que se insistió, lo que se platicó y se decidió, y lo que no tiene importe',
    );
  });

  await parte('el socio decide', async () => {
    yaSePlatico(marco, [
      dijo('tuya', '¿Qué dice la antigüedad de ese cliente?'),
      dijo(
        'suya',
        'Sus saldos tienen más de un año y no hay cobros después del cierre (NIF C-16, párrafo 42). Diego dice que el cliente firmó un convenio en enero, pero no lo trajo.\n\n¿Por qué lo autorizarías, o por qué no?',
      ),
      dijo('tuya', 'No lo autorizo: sin el convenio firmado, la estimación se queda.'),
    ]);
    const abre = async () => {
      await clicEn(`${ESPERAN} .bloque-botones button`);
      return propone(marco, 'concluir_correccion', {
        resultado: 'no_autoriza',
        texto: 'Sin el convenio firmado, va la estimación.',
        argumento: 'Sin el convenio firmado no hay cobro probable: la estimación va.',
      });
    };
    const suya = await abre();
    dice(
      suya.titulo === 'Decidir como socio' &&
        suya.pregunta.startsWith('¿No lo autorizas?') &&
        suya.aviso.includes('Tu argumento en la plática: “Sin el convenio firmado') &&
        suya.razon !== null &&
        !suya.pideNombre &&
        suya.botones.at(-1)?.[0] === 'No lo autorizo',
      '🔒 el socio decide con su razón y su cuenta, sin escribir su nombre',
    );
    await revisa('el socio decide lo que se insistió');
    await foto('socio-platica');

    await escribir(SIN_CONVENIO);
    await cerrar();
    const sigue = await abre();
    dice(
      sigue.razon === SIN_CONVENIO &&
        sigue.mensaje === 'Aquí sigue lo que escribiste y no mandaste.' &&
        sigue.botones.at(-1)?.[0] === 'No lo autorizo',
      `la razón que no se mandó sigue ahí al volver: ${sigue.razon} (${sigue.mensaje})`,
    );
    await foto('fixchico14-razon-vuelve');

    pon(deCorrecciones, { concluidas: [] });
    await escribir('No.');
    await clicEn('#platica-si');
    const corta = await leePorConfirmar(marco);
    dice(
      deCorrecciones.concluidas.length === 0 && corta.mensaje.startsWith('Escribe tu razón'),
      '🔒 tampoco el socio decide sin su razón',
    );
    await escribir('Sin el convenio firmado a la vista no hay cobro probable.');
    await clicEn('#platica-si');
    await seFue('aclaracion');
    const [decidio, ...mas] = deCorrecciones.concluidas;
    dice(
      mas.length === 0 &&
        decidio?.resultado === 'no_autoriza' &&
        decidio.id === 'C4' &&
        !decidio.quien &&
        decidio.razon?.startsWith('Sin el convenio'),
      '🔒 queda decidido con su cuenta: no se dice quién, lo sabe el programa',
    );
    const nueva = await abre();
    dice(
      nueva.razon === '' && nueva.mensaje === '',
      `ya mandada, la siguiente empieza vacía: “${nueva.razon}${nueva.mensaje}”`,
    );
    await cerrar();
  });

  await parte('lo de hechos', async () => {
    yaSePlatico(marco, [
      dijo('tuya', 'Lo autorizo: me lo dijo el director.'),
      dijo(
        'suya',
        'Es de hechos. El estado de cuenta dice que lo depositó un cliente y la cartera no trae ningún préstamo: sin un documento, ni el socio lo puede autorizar (NIA 500, párrafo 6).\n\n¿Se lo pedimos al cliente o no lo autorizas?',
      ),
      dijo('tuya', 'Que manden el contrato del préstamo.'),
    ]);
    await platicar(DE_HECHOS);
    const pide = await propone(marco, 'concluir_correccion', {
      resultado: 'pedir_al_cliente',
      texto: 'Se le pide el contrato del préstamo.',
      argumento: 'Sin el contrato no lo doy por bueno: que lo manden con su comprobante.',
      pide: 'El contrato del préstamo de mayo y el comprobante de su depósito.',
      area: 'Tesorería',
      para: '2026-10-30',
    });
    dice(
      pide.nota.includes('Es de hechos') &&
        pide.pregunta.startsWith('¿Se lo pedimos al cliente? “El contrato del préstamo de mayo') &&
        pide.pregunta.includes('(Tesorería), para el 30 de octubre de 2026') &&
        pide.aviso.includes('sin prueba no se autoriza') &&
        pide.razon === null &&
        pide.botones.at(-1)?.[0] === 'Pedírselo al cliente',
      '🔒 lo de hechos no se autoriza sin prueba, ni el socio: se le pide al cliente',
    );
    await foto('socio-pedir-prueba');
    pon(deCorrecciones, { concluidas: [] });
    await clicEn('#platica-si');
    await seFue('aclaracion');
    const [pidio, ...mas] = deCorrecciones.concluidas;
    dice(
      mas.length === 0 && pidio?.resultado === 'pedir_al_cliente' && pidio.id === 'C8',
      'y así queda pedido',
    );
  });

  await parte('qué tanto aciertan los avisos', async () => {
    await js('cerrarTodo()');
    await clicEn('#lista-trabaja .plegable-boton');
    await clicEn('#trabaja-avisos .sub-boton');
    await clicEn('#trabaja-avisos summary');
    await clicEn('#avisos-filas .fila-cabeza');
    const filas = await js(() =>
      [...document.querySelectorAll('#avisos-filas > *')].map(una => una.textContent!),
    );
    const pliegues = await js(() => {
      const explica = document.querySelector('#trabaja-avisos details')!.getBoundingClientRect();
      const primera = document.querySelector('#avisos-filas > *')!.getBoundingClientRect();
      return {
        aire: Math.round(primera.top - explica.bottom),
        abiertas: [...document.querySelectorAll('#avisos-filas .fila-cabeza')].map(
          una => una.ariaExpanded,
        ),
      };
    });
    dice(
      pliegues.aire >= 12 &&
        pliegues.abiertas.indexOf('true') === pliegues.abiertas.lastIndexOf('true'),
      `cada tipo se abre solo, con aire bajo su explicación ${JSON.stringify(pliegues)}`,
    );
    dice(
      filas.some(una =>
        ['6 avisos', '4 fueron falsos', 'Suena de más'].every(dicho => una.includes(dicho)),
      ),
      `el tipo de aviso que falla mucho se marca: ${filas.length} tipos con avisos`,
    );
    await enLasDos(marco, async sufijo => {
      await alPrincipio('#trabaja-avisos');
      await revisa(`«Los avisos del asistente»${sufijo}`);
      await foto(`avisos-tablero${sufijo}`);
    });
    await js('cerrarTodo()');
  });

  await parte('una aclaración que choca', async () => {
    yaSePlatico(marco, [
      dijo('tuya', 'Esa nota no aplica: la cuenta en dólares no tuvo movimiento en diciembre.'),
      dijo(
        'suya',
        'Choca con la balanza de diciembre, que trae movimientos de esa cuenta en el renglón 40. Si hay un documento que diga otra cosa, lo abro y lo compruebo.\n\nSin él no se aplica, y lo decide el socio.',
      ),
      dijo('tuya', 'No tengo otro. Son traspasos entre las cuentas del mismo cliente.'),
    ]);
    await js(() =>
      window.platicar({
        papel: {
          nombre: 'Revisión de bancos',
          rubro: '500',
          nota: 'Falta el estado de cuenta de diciembre de la cuenta en dólares.',
        },
      }),
    );
    const choca = await propone(marco, 'anotar_aclaracion', {
      texto: 'No aplica: la cuenta en dólares no tuvo movimiento del banco en diciembre.',
      insiste: true,
      aviso: {
        tipo: 'documento',
        por_que: 'La balanza de diciembre trae movimientos de la cuenta en dólares.',
        fuente: 'Balanza de diciembre, renglón 40',
      },
    });
    dice(
      choca.pregunta.startsWith('¿Insistes en tu aclaración?') &&
        choca.aviso.includes('Fuente: Balanza de diciembre') &&
        choca.razon !== null &&
        igual(
          choca.botones.map(([texto]) => texto),
          ['Seguimos platicando', 'Insisto: que lo decida el socio'],
        ),
      '🔒 una aclaración que choca también pide su razón, y la decide el socio',
    );
    await escribir('Son traspasos entre sus propias cuentas; el banco no tuvo movimiento.');
    const lugar = await js(() => {
      const caja = (cual: string) => document.querySelector(cual)!.getBoundingClientRect();
      const pregunta = document.querySelector('#platica-confirmar')!;
      return {
        abajo: Math.round(caja('#aclaracion > .hoja').bottom - caja('#aclaracion-redactar').bottom),
        sobra: pregunta.scrollHeight - pregunta.clientHeight,
        boton: Math.round(caja('#platica-confirmar').bottom - caja('#platica-si').bottom),
        dicho: Math.round(caja('#aclaracion-mensajes').height),
        pie: document.querySelector('#aclaracion-pie')!.checkVisibility(),
      };
    });
    dice(
      lugar.abajo >= 0 && lugar.sobra <= 0 && lugar.boton >= 0 && lugar.dicho >= 90 && !lugar.pie,
      `la pregunta y su caja caben en la hoja, y lo platicado se sigue leyendo ${JSON.stringify(lugar)}`,
    );
    await revisa('la plática con su pregunta');
    await foto('aclaracion-aviso');
    pon(deCorrecciones, { aclaraciones: [] });
    await clicEn('#platica-si');
    await seVe('aclaracion-pregunta');
    const [suya, ...mas] = deCorrecciones.aclaraciones;
    const ultima = await js(
      () => [...document.querySelectorAll('#aclaracion-mensajes .burbuja')].at(-1)!.textContent!,
    );
    dice(
      mas.length === 0 &&
        suya?.razon?.startsWith('Son traspasos') &&
        suya.insiste &&
        suya.quien === QUIEN &&
        ultima.includes('hasta que la autorice el socio'),
      `se guarda con su razón y no se aplica hasta que la autorice el socio; luego pregunta si ya quedó: ${ultima}`,
    );
    await cerrar();
  });

  await parte('sin su cuenta de Claude', async () => {
    pon(deClaude, { familia: 'sin_cuenta' });
    await platicar(SUYA);
    await hasta(`document.querySelector('#aclaracion-mensajes .boton-acento')`);
    const pide = await lee('#aclaracion-mensajes');
    const escribe = (await lee('#aclaracion-redactar'))?.seVe;
    dice(
      !escribe &&
        pide?.texto.includes('conecta tu cuenta de Claude') &&
        igual(pide.botones, [['Conectar mi cuenta', 'principal']]),
      `sin su cuenta de Claude, la plática la pide y no hay dónde escribir en balde (${pide?.texto})`,
    );
    await foto('u-platica-sin-cuenta');
  });
});
