// La hoja de un pendiente, al contestarla: «Así» junto a «Platicarlo», quién contesta y la pregunta de antes.

import { preguntaAlPicar } from '../../../photo/antes.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { enLaptop, forma } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { pendientesDelEjercicio } from './comun/leer.ts';
import { foto as contestados } from './principal/ejemplo.ts';

const QUIEN = 'Ana Ruiz';
const SALDOS = 'Antigüedad de saldos';

const AVANCE = {
  ...PANEL.avance!,
  rubros: [{ clave: '1500', nombre: 'Cuentas por cobrar' }],
  papeles: [{ rubro: '1500', nombre: SALDOS, estado: 'pendiente' as const }],
};
const PENDIENTES = pendientesDelEjercicio(
  {
    pendientes: [
      ['P41', '¿Se provisiona al cierre o se revela la factura de Servicios del Golfo?'],
      ['P42', '¿Se confirma el saldo del cliente mayor?'],
    ].map(([id, titulo]) => ({
      id,
      titulo,
      ejercicio: '2026',
      estado: 'abierta',
      papel: SALDOS,
      rubro: '1500',
      materialidad: 'ejecucion',
      monto: 1_200_000,
      a_quien: 'el encargado',
      observado:
        'Una factura de enero del año siguiente por servicios de noviembre: falta decidir si se provisiona al cierre.',
      comprobado: 'La balanza de diciembre y el auxiliar de la cuenta.',
      fundamento: {
        cita: 'NIF C-9, párrafo 42',
        por_que: 'Lo devengado al cierre se reconoce.',
        verificado: false,
        razon: 'sin el libro de las NIF del despacho',
      },
      recomendacion: 'Provisionarla al cierre y revelarla en la nota de cuentas por pagar.',
      pregunta: '¿Se recibió el servicio en noviembre?',
      cierra_con: 'El contrato y la factura.',
    })),
    materialidades: { 2026: { global: 1_300_000, ejecucion: 900_000 } },
  },
  ...(['2026', new Map(), AVANCE] as const),
);

/** Uno con tanto que contar como los de verdad. */
const LARGO =
  'Al comparar la balanza que entregó la empresa con la contabilidad electrónica que le mandó al SAT salieron diferencias en once cuentas de bancos y de clientes. Las de bancos se explican con dos traspasos que se registraron en enero y que la balanza ya trae en diciembre. Las de clientes no: suman $4,250,000 y son facturas canceladas que la balanza todavía cuenta como ventas del año. La contadora dice que se corrigieron en la declaración anual, pero la declaración que hay en la carpeta es anterior a esas cancelaciones. Falta platicarlo con el socio que firma antes de preguntarle a la empresa quién las autorizó.';
const DE_LARGO: typeof PENDIENTES = {
  ...PENDIENTES!,
  abiertas: PENDIENTES!.abiertas.map(uno => ({
    ...uno,
    titulo: 'Ante un posible fraude: ¿a quién se le dice y qué sigue?',
    observado: LARGO,
    comprobado: LARGO,
  })),
};

export const pendiente = recorrido({ nombre: 'pendiente', etiqueta: 'am' }, async marco => {
  const { js, app, dice, panel, pon, clicEn, hasta, lee, revisa, foto, parte } = marco;
  const conNombre = (quien: string) =>
    js(suyo => localStorage.setItem('varemo-quien', suyo), quien);
  const abre = async (id: string) => {
    await clicEn(`[data-pendiente="${id}"] .boton-titulo`);
    await hasta(`document.getElementById('pendiente').checkVisibility()`);
  };
  const cierra = async () => {
    await clicEn('#pendiente .hoja-cabeza [aria-label="Cerrar"]');
    await hasta(`!document.getElementById('pendiente').checkVisibility()`);
  };
  /** Dónde quedó cada cosa del pie; null la que no se ve. */
  const hoja = () =>
    js(() => {
      const caja = (cual: string) => {
        const suya = document.querySelector<HTMLElement>(cual);
        if (!suya?.checkVisibility()) return null;
        const { left, right, top, bottom, width } = suya.getBoundingClientRect();
        return { left, right, top, bottom, width, centro: (top + bottom) / 2 };
      };
      const pie = document.querySelector('#pendiente .hoja-pie')!;
      const { paddingLeft, paddingRight } = getComputedStyle(pie);
      const asi = document.querySelector<HTMLButtonElement>('#pendiente-asi')!;
      const forma = document.querySelector<HTMLElement>('#pendiente-form')!;
      const pregunta = forma.querySelector<HTMLElement>('.pregunta-quita');
      return {
        asi: caja('#pendiente-asi'),
        platicar: caja('#pendiente-platicar'),
        nota: caja('#pendiente-pie'),
        quien: caja('#pendiente-quien'),
        pie: caja('#pendiente .hoja-pie')!,
        adentro: Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight),
        enSuPie: pie.contains(asi),
        manda: asi.form?.id,
        // Sin nada que enseñar, no ocupa lugar.
        forma: forma.offsetHeight,
        pregunta: pregunta && {
          texto: pregunta.textContent!.replace(/\s+/g, ' ').trim(),
          botones: [...pregunta.querySelectorAll('button')].map(uno => uno.textContent),
        },
        mensaje: document.querySelector('#pendiente-mensaje')!.textContent!,
      };
    });
  type Hoja = Awaited<ReturnType<typeof hoja>>;
  const juntos = ({ asi, platicar }: Hoja) =>
    asi && platicar && Math.abs(asi.centro - platicar.centro) <= 2 && platicar.right <= asi.left;
  const aLaDerecha = (boton: Hoja['asi'], { pie }: Hoja) =>
    boton !== null && pie.right - boton.right <= 30;

  await conNombre(QUIEN);
  await panel({ avance: AVANCE, pendientes: PENDIENTES, corridas: [] });
  await clicEn('#lista-pendientes .plegable-boton');

  await parte('ya sabe quién contesta', async () => {
    await abre('P41');
    await enLasDos(marco, async sufijo => {
      const vista = await hoja();
      const { asi, platicar, nota, pie, adentro, quien, forma } = vista;
      dice(
        vista.enSuPie && vista.manda === 'pendiente-form' && juntos(vista),
        `“Así” junto a “Platicarlo”, en el pie, el principal el último, y sigue mandando su formulario${sufijo} (${JSON.stringify([asi, platicar])})`,
      );
      const ancho = pie.width - adentro;
      dice(
        nota && nota.bottom <= Math.min(asi!.top, platicar!.top) + 1 && nota.width >= ancho - 2,
        `la nota, a todo lo ancho y arriba de los botones${sufijo} (nota ${Math.round(nota?.width ?? 0)} de ${Math.round(ancho)} px)`,
      );
      dice(aLaDerecha(asi, vista), `los botones, a la derecha${sufijo}`);
      dice(
        forma === 0 && quien === null,
        `ya sabe quién contesta: su formulario no deja una franja vacía${sufijo} (${forma} px)`,
      );
      await revisa(`La hoja de un pendiente, “Así” junto a “Platicarlo”${sufijo}`);
      await foto(`am-pendiente-asi-platicarlo${sufijo}`);
    });
    await cierra();
  });

  await parte('con mucho que contar', async () => {
    await panel({ avance: AVANCE, pendientes: DE_LARGO, corridas: [] });
    await abre('P41');
    const textos = await js(() =>
      [...document.querySelectorAll('#pendiente-detalle .dd-texto')].map(uno => ({
        cortado: uno.matches('.cortado:has(+ .ver-mas-parrafo)'),
        renglones: Math.round(
          uno.getBoundingClientRect().height / Number.parseFloat(getComputedStyle(uno).lineHeight),
        ),
      })),
    );
    const sinVerMas = (await forma(js, /sin su “Ver más”/)).filter(una =>
      una.includes('#pendiente'),
    );
    dice(
      textos.filter(({ cortado }) => cortado).length >= 2 &&
        textos.every(({ renglones }) => renglones <= 4) &&
        sinVerMas.length === 0,
      `“Qué pasa” y “Contra qué se comprobó”, de más de cuatro renglones, cortados con su “Ver más” (${JSON.stringify(textos)} ${sinVerMas.join('; ')})`,
    );
    await revisa('la hoja de un pendiente con lo largo cortado');
    await foto('forma2-que-pasa');
    await clicEn('#pendiente-detalle .ver-mas-parrafo');
    const menos = await lee('#pendiente-detalle .ver-menos-parrafo');
    dice(
      menos?.texto === 'Ver menos',
      `y “Ver más” lo abre completo, con su “Ver menos” (${menos?.texto})`,
    );
    await clicEn('#pendiente-detalle .ver-menos-parrafo');
    await cierra();

    await js(() => localStorage.removeItem('varemo-quien'));
    await enLaptop(marco, async () => {
      await abre('P41');
      const ve = await js(() => {
        const caja = (uno: Element) => uno.getBoundingClientRect();
        const cuerpo = caja(document.querySelector('#pendiente-cuerpo')!);
        const terminos = [...document.querySelectorAll('#pendiente-detalle > dt')];
        const suya = terminos.find(uno => uno.textContent === 'Lo que recomienda el asistente');
        const { top, bottom } = caja(suya!.nextElementSibling!);
        return {
          entera: top >= cuerpo.top - 1 && bottom <= cuerpo.bottom + 1,
          lee: Math.round(cuerpo.height),
        };
      });
      dice(
        ve.entera && (await hoja()).asi,
        `en una laptop, lo que hace “Así” se lee entero sin desplazarse (${JSON.stringify(ve)})`,
      );
      await revisa('La hoja de un pendiente, en la ventana de una laptop');
      await foto('fixforma14-pendiente-laptop');
      await cierra();
    });
    await panel({ avance: AVANCE, pendientes: PENDIENTES, corridas: [] });
  });

  const escribeQuien = async () => {
    await clicEn('#pendiente-quien');
    await app.ventana.escribir(QUIEN);
  };

  await parte('sin saber quién contesta', async () => {
    await js(() => localStorage.removeItem('varemo-quien'));
    await abre('P41');
    const vista = await hoja();
    dice(
      vista.forma > 0 &&
        vista.quien &&
        vista.nota &&
        vista.quien.bottom <= vista.nota.top &&
        juntos(vista),
      `sin saber quién contesta: su caja arriba y los botones juntos (${vista.forma} px)`,
    );
    await foto('am-pendiente-quien-contesta');

    await escribeQuien();
    pon(contestados, { respuestas: [] });
    await preguntaAlPicar(
      marco,
      '#pendiente-asi',
      '#pendiente-form .pregunta-quita',
      'Contestar “Así”',
      { sinAsistente: true },
    );
    dice(contestados.respuestas.length === 0, 'nada queda contestado antes de confirmarlo');
    const asi = await hoja();
    dice(
      asi.pregunta?.texto.includes('¿Contestar “Así”?') &&
        ['Cancelar', 'Contestar “Así”'].every(uno => asi.pregunta!.botones.includes(uno)) &&
        !asi.asi &&
        !asi.platicar &&
        !asi.quien,
      `“Así” pregunta antes, en su formulario; mientras, sin los botones del pie ni la caja (${asi.pregunta?.texto.slice(0, 90)})`,
    );
    await revisa('La pregunta de “Así”, en la hoja');
    await foto('am-pendiente-asi-pregunta');

    await cierra();
    await abre('P42');
    const otra = await hoja();
    dice(
      !otra.pregunta && otra.asi && otra.platicar,
      `otra hoja arranca sin la pregunta de la anterior, con sus botones (${JSON.stringify([otra.pregunta, otra.asi !== null, otra.platicar !== null])})`,
    );
    await escribeQuien();
    await clicEn('#pendiente-asi');
    await clicEn('#pendiente-form .pregunta-quita .boton-texto');
    const cancelada = await hoja();
    dice(
      !cancelada.pregunta && cancelada.asi && cancelada.platicar && cancelada.quien,
      '“Cancelar” regresa los botones y la caja',
    );
  });

  await parte('contestado', async () => {
    pon(contestados, { respuestas: [] });
    await clicEn('#pendiente-asi');
    await clicEn('#pendiente-form .pregunta-quita .boton-acento');
    await hasta(`document.querySelector('#pendiente-mensaje').checkVisibility()`);
    const vista = await hoja();
    const [suya] = contestados.respuestas;
    dice(
      suya?.id === 'P42' &&
        suya.quien === QUIEN &&
        !vista.asi &&
        aLaDerecha(vista.platicar, vista) &&
        vista.mensaje.includes('Contestado'),
      `ya contestado: sin “Así”, con “Platicarlo” a la derecha (${vista.mensaje})`,
    );
    await revisa('La hoja de un pendiente, ya contestado');
    await foto('am-pendiente-contestado');
  });
});
