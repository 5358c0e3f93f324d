// «Del SAT»: su sección, y su hoja desde que falta la e.firma hasta lo que se halló y quién está en la lista del 69-B.

import { igual } from '../../../photo/bloques.ts';
import { SAT, SAT_69B } from '../../../photo/ejemplo_sat.ts';
import { escribir } from '../../../photo/escena.ts';
import { recorrido } from '../../../photo/marco.ts';
import type { SatState } from './comun/registros.ts';
import { foto as delSat } from './principal/ejemplo.ts';

const CONTRASENA = 'girasoles';
const PREGUNTA = '#sat-cuerpo .pregunta-quita';

/** Lo que dicen la sección y la hoja. */
const leerEnLaPagina = () => {
  const limpio = (uno?: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
  const seVen = (de: Element | null | undefined, que: string) =>
    [...(de?.querySelectorAll(que) ?? [])].filter(uno => uno.checkVisibility()).map(limpio);
  const cuerpo = document.querySelector('#sat-cuerpo')!;
  const estado = cuerpo.querySelector('.respaldo-estado');
  const suya = cuerpo.querySelector('.sat-69b-bloque');
  const filas = (de: Element | null | undefined, que: string) =>
    [...(de?.querySelectorAll(que) ?? [])]
      .filter(una => una.checkVisibility())
      .map(una => [
        limpio(una.querySelector('.nombre-papel')),
        limpio(una.querySelector('.chip')),
        seVen(una, ':scope > .nota:not(.chica)').join(' '),
      ]);
  const deEmpresa = suya?.querySelector('.sat-69b-empresa');
  const principal = cuerpo.querySelector<HTMLButtonElement>('[data-pregunta="sat-bajar"]');
  const lista = suya?.querySelector('.sat-69b-lista');
  return {
    hoja: {
      titulo: limpio(estado?.querySelector('h3')),
      chip: limpio(estado?.querySelector('.chip')),
      texto: seVen(estado, ':scope > p').join(' | '),
      botones: seVen(cuerpo, 'button'),
      barra: cuerpo.querySelector('.sat-barra') !== null,
      contrasena: cuerpo.querySelector<HTMLInputElement>('#sat-contrasena')?.type ?? null,
      archivos: seVen(cuerpo, '.sat-archivo .nombre-carpeta'),
      pruebas: filas(cuerpo, '.sat-prueba:not(.sat-69b)'),
      principal: principal && [limpio(principal), principal.ariaDisabled, principal.title],
    },
    lista: {
      titulo: limpio(suya?.querySelector('h3')),
      chip: limpio(suya?.querySelector('.chip')),
      texto: seVen(suya, ':scope > .nota:not(.chica)').join(' '),
      nota: seVen(suya, ':scope > .nota.chica').join(' '),
      filas: filas(lista, '.sat-69b'),
      escondidas: [...(lista?.children ?? [])].filter(una => !una.checkVisibility()).length,
      verMas: lista?.nextElementSibling?.matches('button')
        ? limpio(lista.nextElementSibling)
        : null,
      empresa: deEmpresa && {
        texto: limpio(deEmpresa.querySelector('.nombre-papel')),
        primero: deEmpresa.compareDocumentPosition(lista ?? suya!.lastElementChild!) === 4,
        tonos: [deEmpresa, deEmpresa.querySelector('.chip')!].map(uno => uno.className),
      },
      plegados: seVen(suya, ':scope > details > summary'),
      botones: seVen(suya, '.respaldo-acciones button'),
    },
    seccion: {
      cuenta: limpio(document.querySelector('#cuenta-sat')),
      nota: limpio(document.querySelector('#sat-nota')),
      icono: document.querySelector('#lista-sat .plegable-boton svg.icono') !== null,
      boton: seVen(document.querySelector('#lista-sat'), '#sat-abrir').join(),
    },
  };
};

export const sat = recorrido({ nombre: 'sat' }, async marco => {
  const { js, dice, crearDice, panel, pon, parte, clicEn, hasta, lee, revisa, foto } = marco;
  const leer = () => js(leerEnLaPagina);
  const traer = (donde: string) =>
    js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), donde);
  /** Lo que contestaría el proceso principal, y ya en la pantalla. */
  const ver = async (estado: SatState) => {
    pon(delSat, { sat: estado });
    await js(suyo => window.tomarSat(suyo), estado);
    return leer();
  };
  const tomar = async (lugar: string, nombre: string, donde = '#sat-cuerpo > :first-child') => {
    await traer(donde);
    await revisa(lugar);
    await foto(nombre);
  };
  const preguntado = async () => {
    const visto = await lee(PREGUNTA);
    return { texto: visto?.texto ?? '', botones: visto?.botones.map(([cual]) => cual) };
  };

  await panel();
  await clicEn('#lista-sat .plegable-boton');

  await parte('lo que se baja', async () => {
    const { seccion } = await ver(SAT.sin);
    dice(
      seccion.icono && seccion.cuenta === 'Sin bajar' && seccion.boton === 'Bajar del SAT',
      `la sección «Del SAT», con su ícono, “Sin bajar” y “Bajar del SAT” (${JSON.stringify(seccion)})`,
    );
    await tomar('la sección Del SAT, sin bajar', 'sat-seccion', '#lista-sat');

    await clicEn('#sat-abrir');
    await hasta(`document.querySelector('#sat-hoja').checkVisibility()`);
    const { hoja: sin } = await leer();
    dice(
      sin.contrasena === 'password' &&
        igual(sin.archivos, [
          'Certificado de la e.firma (.cer)',
          'Llave privada de la e.firma (.key)',
        ]) &&
        igual(sin.principal?.slice(0, 2), ['Bajar del SAT', 'true']) &&
        sin.principal?.[2]?.includes('Falta el certificado'),
      `la hoja pide la e.firma (sus dos archivos y su contraseña, escondida) y “Bajar del SAT” sale apagado con lo que falta (${JSON.stringify([sin.archivos, sin.principal])})`,
    );
    await tomar('Bajar del SAT, sin la e.firma', 'sat-hoja-sin-efirma');

    const { hoja: elegida } = await ver(SAT.elegida);
    dice(
      igual(elegida.archivos, ['certificado_ejemplo.cer', 'llave_ejemplo.key']) &&
        elegida.botones.includes('Elegir otro'),
      `ya elegida, cada archivo con su nombre y “Elegir otro” (${elegida.archivos})`,
    );
    await escribir(js, '#sat-contrasena', CONTRASENA);
    await clicEn('[data-pregunta="sat-bajar"]');
    const antes = await preguntado();
    dice(
      antes.texto.includes('¿Bajar del SAT todo el año?') &&
        antes.texto.includes('No gasta de tu límite de Claude') &&
        igual(antes.botones, ['Cancelar', 'Bajar del SAT']),
      `“Bajar del SAT” pregunta antes, con qué hace, qué gasta y su vuelta atrás (${JSON.stringify(antes)})`,
    );
    await tomar('la pregunta antes de bajar del SAT', 'sat-hoja-pregunta', PREGUNTA);
    await clicEn(`${PREGUNTA} .boton-texto`);

    const { hoja: bajando } = await ver(SAT.bajando);
    dice(
      bajando.titulo === 'Bajando del SAT' &&
        bajando.texto.includes(
          'Van 9 de 26 partes del año: 412,345 comprobantes. Faltan unos 40 minutos.',
        ) &&
        bajando.barra &&
        bajando.contrasena === null &&
        bajando.botones.includes('Detener'),
      `bajando: cuántas van, cuántos comprobantes, cuánto falta, su barra y “Detener” (${JSON.stringify(bajando)})`,
    );
    await tomar('bajando del SAT', 'sat-hoja-bajando');

    const { hoja: calla } = await ver(SAT.noContesta);
    dice(
      calla.titulo === 'El SAT no contesta' &&
        calla.texto.includes('Revisa tu internet') &&
        calla.texto.includes('412,345 comprobantes ya están en la compu') &&
        calla.botones.includes('Seguir'),
      `si el SAT no contesta: qué hacer, lo que ya está y “Seguir” (${JSON.stringify(calla)})`,
    );
    await tomar('el SAT no contesta', 'sat-hoja-no-contesta');

    const { hoja: mala } = await ver(SAT.efirma);
    dice(
      mala.titulo === 'La e.firma no sirvió' &&
        mala.texto.includes('contraseña no abre') &&
        mala.texto.includes('No se le mandó nada al SAT') &&
        !(await js(cual => document.body.textContent!.includes(cual), CONTRASENA)),
      `si la e.firma no sirve: lo dice, sin la contraseña, y que no se mandó nada (${JSON.stringify(mala)})`,
    );
    await tomar('la e.firma no sirvió', 'sat-hoja-efirma-mala');

    const { hoja: listo, seccion: lista } = await ver(SAT.listo);
    const chips = listo.pruebas.map(([, chip]) => chip);
    dice(
      listo.titulo === 'Ya está todo el año del SAT' &&
        listo.chip === '40 por revisar' &&
        igual(chips, ['37 · $845,210.40', '1 · $12,400.00', 'Ninguna', '2 · $64,000.00']) &&
        // A cada diferencia, qué hacer con ella.
        listo.pruebas.every(
          ([, chip, hacer]) => /^[A-Z].+\.$/.test(hacer!) === (chip !== 'Ninguna'),
        ) &&
        ['Bajar sus facturas', 'Comparar otra vez'].every(uno => listo.botones.includes(uno)),
      `listo: las cuatro pruebas con cuántas y cuánto, “Bajar sus facturas” y “Comparar otra vez” (${JSON.stringify(listo)})`,
    );
    dice(
      lista.cuenta === '40 por revisar' && lista.boton === 'Ver lo que se encontró',
      `la sección, ya con lo que se encontró (${JSON.stringify(lista)})`,
    );
    await tomar('Bajar del SAT, ya con las pruebas', 'sat-hoja-pruebas');
    await clicEn('[data-pregunta="sat-comparar"]');
    const otraVez = await preguntado();
    dice(
      otraVez.texto.includes('Comparar otra vez') &&
        igual(otraVez.botones, ['Cancelar', 'Comparar']),
      `“Comparar otra vez” pregunta antes (${otraVez.botones})`,
    );
    await revisa('la sección Del SAT, con lo que se encontró');
    await foto('sat-seccion-lista');
    await clicEn(`${PREGUNTA} .boton-texto`);
  });

  await parte('la lista del 69-B', async () => {
    const de69b = crearDice('lista69b');
    const BLOQUE = '.sat-69b-bloque';
    const tomarLista = (lugar: string, nombre: string) =>
      tomar(lugar, `lista69b-${nombre}`, BLOQUE);

    const { lista: dos } = await ver(SAT_69B.hallados);
    de69b(
      dos.titulo === 'Contra la lista del 69-B' &&
        dos.chip === '2 en la lista' &&
        igual(dos.filas, [
          [
            'Servicios Integrales Arrayán, S.A. de C.V.',
            'Definitivo',
            'Le facturó $30,000.00 en 2024 (una factura) y $165,000.00 en 2025 (4 facturas). Después de que el SAT lo publicó le facturó $65,000.00 (2 facturas).',
          ],
          [
            'Logística del Estero, S.A. de C.V.',
            'Presunto',
            'Le facturó $40,000.00 en 2025 (una factura).',
          ],
        ]) &&
        dos.texto.startsWith(
          'De 184 proveedores que le facturaron en 2024 y 2025, 2 están en la lista',
        ) &&
        dos.texto.includes('Otro estuvo en ella y ya salió: desvirtuó o ganó su juicio.') &&
        igual(dos.plegados, ['Ya salieron de la lista · 1', '¿Por qué?']) &&
        dos.nota.includes('actualizada al 30 de septiembre de 2026') &&
        dos.nota.includes('lo decide el socio que firma') &&
        igual(dos.botones, ['Revisar otra vez']),
      `la tarjeta, con los dos de la lista (su situación en su pastilla), el que ya salió plegado, de cuándo es la lista y lo del socio (${JSON.stringify(dos)})`,
    );
    await tomarLista('la lista del 69-B, con dos proveedores', 'hallados');
    const lugares = await js(cual => {
      const tarjeta = document.querySelector(cual)!;
      const [titulo, pastilla, texto] = ['h3', '.pastillas', ':scope > .nota'].map(uno =>
        tarjeta.querySelector(uno)!.getBoundingClientRect(),
      ) as [DOMRect, DOMRect, DOMRect];
      const medio = ({ top, bottom }: DOMRect) => (top + bottom) / 2;
      return {
        centros: Math.abs(medio(titulo) - medio(pastilla)),
        derecha: pastilla.left - titulo.right,
        adentro: tarjeta.getBoundingClientRect().right - pastilla.right,
        textoDebajo: texto.top - Math.max(titulo.bottom, pastilla.bottom),
      };
    }, BLOQUE);
    const { centros, ...holguras } = lugares;
    de69b(
      centros <= 4 && Object.values(holguras).every(una => una >= -1),
      `su pastilla, en el renglón de su título, a la derecha y dentro de su tarjeta (${JSON.stringify(lugares)})`,
    );

    await clicEn('[data-pregunta="sat-69b"]');
    const antes = await preguntado();
    de69b(
      [
        '¿Revisar sus proveedores contra la lista del 69-B?',
        'No le manda nada de la empresa',
        'pendiente para el socio que firma',
      ].every(uno => antes.texto.includes(uno)) && igual(antes.botones, ['Cancelar', 'Revisar']),
      `“Revisar otra vez” pregunta antes: qué hace, qué gasta y lo que anota (${JSON.stringify(antes)})`,
    );
    await revisa('la pregunta antes de revisar contra la lista');
    await foto('lista69b-pregunta');
    await clicEn(`${PREGUNTA} .boton-texto`);

    const { lista: siete } = await ver(SAT_69B.siete);
    de69b(
      siete.chip === '7 en la lista' &&
        igual([siete.filas.length, siete.escondidas, siete.verMas], [5, 2, 'Ver 2 más']),
      `siete: cinco a la vista y “Ver 2 más” (${JSON.stringify([siete.filas.length, siete.escondidas, siete.verMas])})`,
    );
    await tomarLista('la lista del 69-B, con siete proveedores', 'siete');

    const { lista: ninguno } = await ver(SAT_69B.ninguno);
    de69b(
      ninguno.chip === 'Ninguno en la lista' &&
        ninguno.filas.length === 0 &&
        ninguno.texto.includes('ninguno está en la lista como presunto ni como definitivo'),
      `ninguno en la lista, en verde (${JSON.stringify(ninguno)})`,
    );
    await tomarLista('la lista del 69-B, sin nadie', 'ninguno');

    const { lista: sin } = await ver(SAT_69B.sin);
    de69b(
      sin.chip === 'Sin revisar' &&
        sin.texto.includes('proveedores que le facturaron') &&
        sin.nota.includes('sin mandarle nada de la empresa') &&
        igual(sin.botones, ['Revisar contra la lista']),
      `sin revisar: qué hace, que la lista es pública y “Revisar contra la lista” (${JSON.stringify(sin)})`,
    );
    await tomarLista('la lista del 69-B, sin revisar', 'sin-revisar');

    const { lista: falla } = await ver(SAT_69B.error);
    de69b(
      falla.texto.includes('No se pudo bajar la lista del 69-B') &&
        falla.nota.includes('Vuelve a intentarlo') &&
        igual(falla.botones, ['Intentar otra vez']),
      `si no se pudo bajar: qué pasó, qué hacer e “Intentar otra vez” (${JSON.stringify(falla)})`,
    );
    await tomarLista('la lista del 69-B, cuando no se pudo bajar', 'no-se-pudo');

    const { lista: ella } = await ver(SAT_69B.empresa);
    de69b(
      ella.empresa?.texto ===
        'La empresa misma está en la lista, como presunto desde el 6 de octubre de 2026.' &&
        ella.empresa.primero &&
        ella.chip === '1 en la lista' &&
        ella.empresa.tonos.every(clase => /\bwarn\b/.test(clase)),
      `la empresa misma en la lista, primero y en su caja, del color de su situación (${JSON.stringify(ella)})`,
    );
    await tomarLista('la lista del 69-B, con la empresa misma', 'empresa');

    const { seccion } = await ver(SAT_69B.hallados);
    de69b(
      seccion.cuenta === '2 en la lista del 69-B' &&
        seccion.nota.startsWith('2 proveedores están en la lista del 69-B del SAT.'),
      `la sección: cuántos en la lista, primero (${JSON.stringify(seccion)})`,
    );
    await clicEn('#sat-cerrar');
    await hasta(`!document.querySelector('#sat-hoja').checkVisibility()`);
    await tomar(
      'la sección Del SAT, con proveedores en la lista del 69-B',
      'lista69b-seccion',
      '#lista-sat',
    );
  });
});
