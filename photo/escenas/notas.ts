// Una nota de revisión en su hoja: desde su parte marcada, lo que cita y el regreso.
import { ORIGEN } from '../../app/dudas/notas/principal/ejemplo.ts';
import { crearDice, type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

export const notas: Escena = {
  nombre: 'notas',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const revisa = crearDice('notas');
    const abrir = (ruta: string) =>
      js(`varemo.abrirNota(${JSON.stringify({ trabajo: '', ruta })}).then(d => leerNota(d.nota))`);
    await enLasDos(corrida, async sufijo => {
      await abrir(ORIGEN);
      await pantalla(corrida, 'nota-parte', 'segundo banco todavía no contesta', sufijo);
      await abrir(ORIGEN.replace(/ \(.*/, ''));
      await pantalla(corrida, 'nota', 'Nota de revisión: Revisión de bancos', sufijo);
      await clicEn('#nota-cuerpo > p:last-of-type .cita-de-nota');
      revisa(
        await hasta(js, `document.querySelector('#nota-atras').title.startsWith('Volver a')`),
        'lo que cita se lee en la misma hoja',
      );
      await pantalla(corrida, 'nota-citada', 'Registro de la corrida', sufijo);
      await clicEn('#nota-atras');
      await clicEn('#nota-cerrar');
    });
  },
};
