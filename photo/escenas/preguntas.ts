// Las preguntas del asistente en el chat: una de cada tipo, una contestada y otra que se está escribiendo.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { tarjetaDe } from '../../app/dudas/tarjetas/principal/leer.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const ficha = { seccion: 5, papel: 'Bancos', texto: 'El banco manda dos estados cada mes.' };
const PREGUNTAS = [
  {
    id: 'Q1',
    tipo: 'eleccion',
    titulo: 'Materialidad',
    pregunta: '¿Qué base usamos para la materialidad?',
    recomendacion: 'Los ingresos del ejercicio: es lo que menos se mueve.',
    evidencia: 'La utilidad cambió 40 % de un año a otro.',
    fundamento: 'NIA 320, párrafo A4.',
    fuente: 'Contabilidad/Balanza de comprobación.xlsx',
  },
  {
    id: 'Q2',
    tipo: 'si_no',
    titulo: 'Confirmación de bancos',
    pregunta: '¿Pido la confirmación a los dos bancos?',
    recomendacion: 'Sí: es la prueba más fuerte del saldo.',
  },
  { id: 'Q3', tipo: 'ficha', evidencia: 'Estados de enero a septiembre.', ficha },
  {
    id: 'Q4',
    tipo: 'aviso',
    que: 'Quitar a un cliente de la estimación',
    aviso: { tipo: 'evidencia', texto: 'El abogado escribió que sigue sin pagar.' },
  },
].map(una => ({ estado: 'abierta', ...una }));

const TOMAS = [
  ['Q1', 'preguntas', 'Los ingresos del ejercicio'],
  ['Q2', 'preguntas-escribe', 'Contestas “No”'],
  ['Q3', 'preguntas-ficha', 'El banco manda dos estados'],
  ['Q4', 'preguntas-choca', 'sigue sin pagar'],
  ['Q5', 'preguntas-contestada', 'Ana Ruiz'],
] as const;

export const preguntas: Escena = {
  nombre: 'preguntas',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const abierta = tarjetaDe({ ...PREGUNTAS[0]!, id: 'Q5' });
    const t = new Date().toISOString();
    const respuesta = {
      quien: 'Ana Ruiz',
      t,
      eleccion: 'asi',
      visible: '',
      texto: null,
      vez: null,
    };
    const poner = async (...mas: (typeof abierta)[]) => {
      delPanel.visor = { ...PANEL, preguntas: [...PREGUNTAS.map(tarjetaDe), ...mas] };
      await js('varemo.visor().then(pintarVisor)');
    };
    await poner(abierta);
    await poner({ ...abierta, estado: 'contestada', respuesta });
    await clicEn('[data-id="Q2"] .boton-vidrio');
    await enLasDos(corrida, async sufijo => {
      for (const [id, nombre, dice] of TOMAS) {
        await js(
          (cual: string) =>
            document
              .querySelector(`[data-id="${cual}"]`)!
              .scrollIntoView({ block: 'start', behavior: 'instant' }),
          id,
        );
        await pantalla(corrida, nombre, dice, sufijo);
      }
    });
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
    await js('reiniciarChat()');
  },
};
