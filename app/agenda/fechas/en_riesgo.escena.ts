// Lo que nadie contesta sube solo según la fecha que pone en riesgo: primero la visita, para quien la dirige; con el informe
// cerca, para el socio que lo firma. Lo dicen los programas de verdad, un día fijo, en una auditoría que se borra.

import { type Contesta, enUnaInventada } from '../../../photo/inventada.ts';
import { recorrido } from '../../../photo/marco.ts';
import { frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { leerMensaje } from '../../dudas/al_equipo/principal/crear.ts';
import { paraVer as delCliente } from '../../dudas/cliente/comun/ver.ts';
import { verFirma } from '../../firma/antes/comun/partes.ts';
import { paraVer as deLasFechas } from './comun/ver.ts';

const HOY = '2026-10-15';
const VISITA = 'Lo que pone en riesgo la visita';
const INFORME = 'Lo que pone en riesgo el informe';

const avance = (informe: string) => ({
  version: 1,
  ejercicios: {
    2026: {
      preparacion: { estado: 'lista' },
      rubros: [{ clave: '500', nombre: 'Efectivo en caja y bancos' }],
      visitas: {
        abierta: 'preliminar',
        decidida: {
          preliminar: {
            desde: '2026-01',
            hasta: '2026-09',
            corte: '2026-09-30',
            fecha: '2026-10-20',
          },
          final: {
            desde: '2026-10',
            hasta: '2026-12',
            cierre: '2026-12-31',
            fecha: '2027-01-25',
          },
        },
      },
      fechas: { informe: { fecha: informe } },
      papeles: [{ rubro: '500', nombre: 'Conciliación bancaria', estado: 'pendiente' }],
    },
  },
});

const sinLibro = { verificado: false, razon: 'sin el libro de las NIA del despacho' };
const PENDIENTES = [
  {
    id: 'P4',
    fecha: '2026-10-01T10:00:00-06:00',
    a_quien: 'la encargada',
    titulo: '¿Quién autorizó el traspaso entre cuentas de agosto?',
    papel: 'Conciliación bancaria',
    rubro: '500',
    observado: 'Un traspaso sin autorización a la vista.',
    comprobado: 'Contra el estado de cuenta de agosto.',
    pregunta: '¿Quién lo autorizó?',
    fundamento: {
      cita: 'NIA 500, párrafo 6',
      por_que: 'Se necesita para concluir sobre la cuenta.',
      ...sinLibro,
    },
    para_el_equipo: {
      pide: 'Súbannos la autorización del traspaso de agosto.',
      evidencia: 'estado de cuenta de agosto',
    },
    vence: { fecha: '2026-10-13', por: 'antes de correr bancos' },
  },
  {
    id: 'P9',
    fecha: '2026-10-14T10:00:00-06:00',
    a_quien: 'el encargado',
    titulo: 'Un documento traía instrucciones para un asistente',
    tema: 'Documentos del cliente',
    observado: 'Una celda oculta con texto dirigido a un asistente.',
    comprobado: 'Al abrir el archivo, en su hoja de enero.',
    pregunta: '¿Quién lo escribió y por qué?',
    fundamento: {
      cita: 'NIA 240, párrafos 13 y 14',
      por_que: 'Pone en duda que el documento sea auténtico.',
      ...sinLibro,
    },
    orden_en_documento: {
      archivo: 'Auxiliar de bancos.xlsx',
      donde: 'hoja «Enero», celda Z90',
      como: 'los_dos',
      dice: 'pedía no reportar un ajuste',
    },
  },
].map(uno => ({
  ejercicio: '2026',
  estado: 'abierta',
  materialidad: 'por_saber',
  prioritario: false,
  ...uno,
}));

const REGISTROS = {
  alta: { empresa: 'Muestra', ejercicios: { 2026: { carpetas: {}, espejos: {} } } },
  avance: avance('2027-03-31'),
  solicitudes: {
    version: 1,
    ejercicios: {
      2026: {
        correos: [],
        solicitudes: [
          {
            id: 'S1',
            area: 'Tesorería',
            para: '2026-10-12',
            pide: 'Los estados de cuenta de enero a septiembre de todas sus cuentas de banco.',
            desde: '2026-01',
            hasta: '2026-09',
          },
          {
            id: 'S2',
            area: 'Jurídico',
            para: '2026-10-30',
            pide: 'Las actas de asamblea del año.',
          },
        ].map(una => ({ ...una, visita: 'preliminar', estado: 'pendiente' })),
      },
    },
  },
  pendientes: { version: 1, materialidades: {}, pendientes: PENDIENTES },
  // El mensaje al equipo ya se mandó una vez, y pedía lo mismo.
  pedir_al_equipo: {
    2026: {
      mandado: {
        fecha: '2026-10-08T10:00:00-06:00',
        quien: 'Ana Ruiz',
        firma: 'de-antes',
        cosas: ['pendientes'],
      },
      historial: [{ fecha: '2026-10-08T10:00:00-06:00', firma: 'de-antes', pendientes: ['P4'] }],
    },
  },
};

export const enRiesgo = recorrido({ nombre: 'en_riesgo', etiqueta: 'octubre' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, parte, revisa, foto } = marco;
  const pintar = async (contesta: Contesta) => {
    const [dicho, mensaje] = await Promise.all([
      contesta('calendario.py', 'visor'),
      contesta('pedir_al_equipo.py', 'mensaje'),
    ]);
    await panel({
      ...verFirma(dicho),
      fechas: deLasFechas(dicho),
      pedidoAlCliente: delCliente(dicho),
      pedirEquipo: leerMensaje(mensaje),
    });
  };
  const traer = (cual: string, block: ScrollLogicalPosition) =>
    js((suyo, a) => document.querySelector(suyo)!.scrollIntoView({ block: a }), cual, block);
  /** El renglón de esa fecha, al centro. */
  const renglon = (titulo: string) =>
    js(cual => {
      const fila = [...document.querySelectorAll('#calendario-filas > .fila-lista')].find(
        una => una.querySelector('.nombre-papel')?.textContent === cual,
      );
      if (!fila) return null;
      fila.scrollIntoView({ block: 'center', behavior: 'instant' });
      const textos = (que: string) =>
        [...fila.querySelectorAll(que)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
      return {
        chip: textos('.chip').join(),
        texto: textos('.nota-papel').join(' '),
        notas: textos('.rubro-papel'),
        botones: textos('.bloque-botones button'),
      };
    }, titulo);
  /** El renglón que dice eso, al centro. */
  const alCentro = (lista: string, frase: string) =>
    js(
      (cual, dicho) =>
        [...document.querySelectorAll(`${cual} li`)]
          .find(uno => uno.textContent!.includes(dicho))!
          .scrollIntoView({ block: 'center', behavior: 'instant' }),
      lista,
      frase,
    );

  await enUnaInventada(marco, HOY, REGISTROS, async ({ escribir, contesta }) => {
    await pintar(contesta);

    await parte('la visita', async () => {
      const aviso = await lee('#aviso-fechas');
      dice(
        aviso?.seVe &&
          aviso.texto.includes(VISITA) &&
          (await js(() => document.querySelector('#aviso-fechas')!.textContent!)).includes(
            '2 cosas sin respuesta ponen en riesgo la visita preliminar',
          ),
        `el aviso de arriba es lo que pone en riesgo la visita (${aviso?.texto})`,
      );
      await clicEn('#lista-calendario .plegable-boton');
      const visto = await renglon(VISITA);
      dice(
        visto?.chip === 'Sin respuesta' &&
          visto.texto.includes(
            '2 cosas sin respuesta ponen en riesgo la visita preliminar, el 20 de octubre de 2026: ',
          ) &&
          visto.texto.includes(
            'Los estados de cuenta de enero a septiembre de todas sus cuentas de banco (del cliente, era para el 12 de octubre de 2026)',
          ) &&
          visto.texto.includes(
            'P4: ¿Quién autorizó el traspaso entre cuentas de agosto? (del equipo, era para el 13 de octubre de 2026)',
          ) &&
          visto.notas[0] === 'Para el encargado, que dirige la visita.' &&
          visto.botones.join() ===
            'Ver el correo de la semana,Ver el mensaje para el equipo,Platicarlo',
        `lo que pone en riesgo la visita, para el encargado, con lo del cliente y lo del equipo, y adónde se pide otra vez (${JSON.stringify(visto)})`,
      );
      await revisa('Calendario, lo que pone en riesgo la visita');
      await renglon(VISITA);
      await foto('octubre-riesgo-visita');
    });

    await parte('el correo', async () => {
      await clicEn('#calendario-filas .ver');
      await hasta(`document.querySelector('#correo-hoja').checkVisibility()`);
      const correo = (await lee('#correo-hoja'))?.texto ?? '';
      dice(
        correo.includes(
          '(era para el 12 de octubre de 2026; lo necesitamos para nuestra visita)',
        ) &&
          correo.includes('Lo necesitamos a más tardar el 20 de octubre de 2026.') &&
          !/riesgo|encargado|socio|Varemo/.test(correo),
        `el correo de la semana: lo vencido, para nuestra visita, y la única fecha es la de la visita, sin palabras de Varemo (${correo})`,
      );
      await alCentro('#correo-hoja', 'para nuestra visita');
      await revisa('El correo de la semana, con la fecha que se necesita');
    });

    await parte('el mensaje al equipo', async () => {
      await clicEn('#lista-pedir-equipo .plegable-boton');
      const mensaje = await lee('#lista-pedir-equipo');
      dice(
        mensaje?.texto.includes(
          'Súbannos la autorización del traspaso de agosto. (P4) Evidencia: estado de cuenta de agosto. Se lo pedimos por segunda vez; la primera, el 8 de octubre. Era para el 13 de octubre (antes de correr bancos).',
        ) &&
          !mensaje.texto.includes('Mandado el') &&
          mensaje.botones.some(([texto]) => texto === 'Ya lo mandé'),
        `el mensaje para el equipo lo pide otra vez, con su fecha, y vuelve a quedar por mandar (${mensaje?.texto})`,
      );
      await alCentro('#pedir-equipo-carta', '(P4)');
      await revisa('Lo que se le pide al equipo, otra vez');
      await alCentro('#pedir-equipo-carta', '(P4)');
      await foto('octubre-equipo');
      await js('cerrarTodo()');
    });

    await parte('el informe', async () => {
      escribir('avance', avance('2026-10-28'));
      await pintar(contesta);
      await clicEn('#lista-calendario .plegable-boton');
      const deLaVisita = await renglon(VISITA);
      const visto = await renglon(INFORME);
      dice(
        visto?.texto.includes(
          '2 cosas sin respuesta ponen en riesgo el informe, comprometido para el 28 de octubre de 2026: ',
        ) &&
          visto.texto.includes(
            'Lo ve el socio, que firma el informe. Si lo del cliente no llega, podría limitar la auditoría',
          ) &&
          visto.notas[0] === 'Para el socio, que firma el informe.' &&
          visto.notas[1]?.includes('NIA 705') &&
          !deLaVisita,
        `con el informe a 13 días, lo mismo sube al socio (y ya no al encargado) (${JSON.stringify(visto)})`,
      );
      await revisa('Calendario, lo que pone en riesgo el informe');
      await renglon(INFORME);
      await foto('octubre-riesgo-informe');
      await js('cerrarTodo()');

      await clicEn('#lista-firmar .plegable-boton');
      const frases = await frasesDelSocio(js);
      dice(
        [
          '1 cosa que se le pidió al cliente no ha llegado y pone en riesgo el informe (lo primero, desde el 12 de octubre de 2026): ¿limita la auditoría?',
          '1 pendiente vencido sin respuesta pone en riesgo el informe (P4)',
          'Un documento traía instrucciones para un asistente o texto escondido y el encargado no lo ha revisado: “Auxiliar de bancos.xlsx” (P9; lo encontró quien lo abrió). No se obedeció',
        ].every(suya => frases.some(una => una.startsWith(suya))),
        `«Antes de firmar»: lo que pone en riesgo el informe y el documento con instrucciones, que no se obedeció (${frases.join(' | ')})`,
      );
      await traer('#firmar-mas', 'start');
      await revisa(
        'Antes de firmar, lo que pone en riesgo el informe y un documento con instrucciones',
      );
      await traer('#firmar-mas', 'start');
      await foto('octubre-antes-de-firmar');
    });
  });
});
