// «Ya lo mandé» no marca nada hasta que la persona dice que sí, en el lugar de sus botones.
import type { Marco } from './marco.ts';

/** Lo pica, lee lo que pregunta, lo cancela y lo vuelve a picar: la pregunta se queda abierta. */
export async function preguntaAntes(
  { clicEn, dice, lee, revisa, foto }: Marco,
  boton: string,
  caja: string,
  pregunta: string,
  nombre?: string,
): Promise<void> {
  await clicEn(boton);
  const suya = await lee(`${caja} .pregunta-quita`);
  dice(
    suya?.seVe &&
      suya.texto.startsWith(pregunta) &&
      suya.botones.map(([texto]) => texto).join() === 'Cancelar,Sí, ya lo mandé' &&
      (await lee(boton))?.seVe === false,
    `“Ya lo mandé” pregunta antes, en el lugar de sus botones (${suya?.texto.slice(0, 80)})`,
  );
  if (nombre) {
    await revisa(pregunta);
    await foto(nombre);
  }
  await clicEn(`${caja} .pregunta-quita .boton-texto`);
  dice(
    (await lee(`${caja} .pregunta-quita`)) === null && (await lee(boton))?.texto === 'Ya lo mandé',
    'y “Cancelar” lo deja como estaba, sin marcar nada',
  );
  await clicEn(boton);
}
