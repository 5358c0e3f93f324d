// Lo que el asistente dejó pedido para después, en «Ahora»: cuando termine un papel, según cómo va ese papel, o a una hora.

import { PANEL, SIN_CORRER } from '../../../photo/ejemplo_panel.ts';
import { recorrido } from '../../../photo/marco.ts';
import { type EstadoTras, paraElPanel, programadoDe } from './comun/programados/registro.ts';

const PAPEL = 'Conciliación bancaria';
const DE_UN_PAPEL = { tras: 'conciliacion', tras_papel: PAPEL, motivo: 'esperaba memoria' };
const DE_UNA_HORA = {
  cuando: Math.round(Date.now() / 1000) + 2 * 3600,
  motivo: 'a esa hora se renuevan tus 5 horas',
};
const CORRE = {
  id: DE_UN_PAPEL.tras,
  papel: PAPEL,
  rubro: '500',
  estado: 'corriendo',
  inicio: new Date(Date.now() - 12 * 60_000).toISOString(),
};
const FILA = '#ahora-filas > :last-child';
const PREGUNTA = `${FILA} .pregunta-quita`;
const HACERLO = `${FILA} .boton-vidrio:not(.platicar-tarjeta)`;
const QUITAR = `${FILA} .boton-texto.peligro`;

export const programados = recorrido({ nombre: 'programados', etiqueta: 'ai' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto } = marco;
  /** Su renglón, con el papel del que depende así; sin papel, el de una hora. */
  const conEste = async (estado: EstadoTras | null) => {
    const programado = programadoDe({
      id: `a-${estado ?? 'hora'}`,
      trabajo: PANEL.trabajo,
      que: 'Lanzar el arqueo de caja',
      pedido: 'Lanza el arqueo de caja, ya con lo que dejó la conciliación.',
      ...(estado ? DE_UN_PAPEL : DE_UNA_HORA),
    })!;
    await panel({
      ...SIN_CORRER,
      corridas: estado === 'corre' ? [CORRE] : [],
      programados: [paraElPanel(programado, estado, Date.now())],
    });
    await js(() => document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'center' }));
    const fila = await lee(FILA);
    return {
      texto: fila?.texto ?? '',
      botones: fila?.botones.map(([texto]) => texto).join(', '),
    };
  };
  const cancelar = () => clicEn(`${PREGUNTA} .boton-texto`);

  const corre = await conEste('corre');
  dice(
    corre.texto.includes(`Cuando termine “${PAPEL}” · lo dejó el asistente`) &&
      !/memoria|a las|[ap]\. m\./.test(corre.texto) &&
      corre.botones === 'Quitar',
    `mientras su papel corre, cuándo se pide, sin hora ni una razón que ya no es (${corre.texto})`,
  );
  await revisa('lo programado, con su papel corriendo');
  await foto('ai-programado-cuando-termine');
  await clicEn(QUITAR);
  const quitar = (await lee(PREGUNTA))?.texto;
  dice(
    quitar?.includes('Ya no se le pide al asistente cuando termine su papel'),
    `quitarlo pregunta con lo que pasa, sin hablar de una hora: ${quitar}`,
  );
  await cancelar();

  const detuvo = await conEste('detuvo');
  dice(
    detuvo.texto.includes(`“${PAPEL}” se detuvo y no terminó: ya no se pide solo`) &&
      detuvo.botones === 'Hacerlo ya, Quitar',
    `si su papel se detuvo, lo dice y se puede hacer ya (${detuvo.texto})`,
  );
  await revisa('lo programado, con su papel detenido');
  await foto('ai-programado-se-detuvo');
  await clicEn(HACERLO);
  const hacerlo = (await lee(PREGUNTA))?.texto;
  dice(
    hacerlo?.includes('El papel del que dependía no terminó') &&
      !hacerlo.includes('sin esperar la hora'),
    `y pregunta antes, con lo de ese caso: ${hacerlo}`,
  );
  await foto('ai-programado-hacerlo-ya');
  await cancelar();

  // Su asistente todavía está abriendo; en cuanto contesta se le pide, y ya no tiene renglón.
  await js('habilitar(false)');
  const termino = await conEste('termino');
  dice(
    termino.texto.includes(`Ya terminó “${PAPEL}”: se le pide al asistente en cuanto pueda`),
    `si ya terminó, que se pide en cuanto se pueda (${termino.texto})`,
  );
  await foto('ai-programado-ya-termino');
  await js('habilitar(true)');
  dice(
    (await hasta('mandadosEnFoto.length === 1')) && !(await lee(FILA))?.texto.includes(PAPEL),
    'y en cuanto contesta, se le pide',
  );

  const hora = await conEste(null);
  dice(
    /(Hoy|Mañana) a las? .+ · a esa hora se renuevan tus 5 horas · lo dejó el asistente/.test(
      hora.texto,
    ) && hora.botones === 'Hacerlo ya, Quitar',
    `el de una hora, con ella, su razón y sus dos botones (${hora.texto})`,
  );
});
