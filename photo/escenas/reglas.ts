// «Las reglas de tu despacho» y «Las frases de tu despacho», con lo que se cambia en cada una.
import { foto as lasReglas } from '../../app/calidad/reglas/principal/ejemplo.ts';
import { type Corrida, crearDice, type Escena, enLasDos, pantalla } from '../escena.ts';
import { enSuParte } from '../parte_cuenta.ts';

const REGLAS = 'Las reglas de tu despacho';
const FRASES = 'Las frases de tu despacho';
const PARAMETROS = '.parametros-despacho';
const PESOS = '.pesos-puntaje';
const FRASE = '.frase-despacho:nth-child(2)';

/** Cómo funciona la prueba de pólizas: las que se suman y las que cambian de lugar. */
async function comoSeEscogen({ js, clicEn, aire, controles, foto }: Corrida): Promise<void> {
  const REGLA = '.regla-despacho:nth-of-type(3)';
  await clicEn(`${REGLA} summary`);
  const parrafos = await js(
    cual => [...document.querySelectorAll(`${cual} .como-cuerpo p`)].map(uno => uno.textContent!),
    REGLA,
  );
  crearDice('senales')(
    parrafos[1]?.includes('no se revisan más pólizas, se escogen mejor') &&
      parrafos[2]?.startsWith(
        'Las del cierre sí se suman: las registradas después de cerrar el ejercicio y los ajustes de sus últimos días',
      ) &&
      parrafos[2].includes('no gasta de tu límite de Claude'),
    `“¿Cómo funciona?” de la regla de las pólizas: las del cierre se suman y lo demás sigue igual (${parrafos.join(' ')})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), REGLA);
  await aire('cómo funciona la prueba de pólizas, con las del cierre');
  await controles('cómo funciona la prueba de pólizas, con las del cierre');
  await foto('senales-reglas-polizas-como');
}

export const reglas: Escena = {
  nombre: 'reglas',
  async tomar(corrida) {
    const dice = crearDice('reglas');
    const { app, clicEn } = corrida;
    await enLasDos(corrida, sufijo =>
      enSuParte(corrida, REGLAS, '1 de 3 prendidas', async () => {
        await pantalla(corrida, 'reglas', 'El socio aprueba la planeación', sufijo);
        await clicEn('.regla-despacho input');
        await pantalla(corrida, 'reglas-prender', '¿Prender esta regla del despacho?', sufijo);
        await clicEn('.regla-despacho .pregunta-quita .boton-acento');

        await clicEn(`${PARAMETROS} > .bloque-botones > .boton-vidrio`);
        await app.ventana.escribir('7');
        await clicEn(`${PARAMETROS} .parametros-renglon .campo:nth-of-type(2)`);
        await app.ventana.escribir('5');
        await clicEn(`${PARAMETROS} [type="submit"]`);
        await pantalla(corrida, 'reglas-parametros', 'el “desde” es mayor que el “hasta”', sufijo);
        await clicEn(`${PARAMETROS} .parametros-renglon .campo:nth-of-type(2)`);
        await app.ventana.escribir('0');
        await clicEn(`${PARAMETROS} [type="submit"]`);
        await clicEn(`${PARAMETROS} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'reglas-parametros-puestos', 'Guardados: las calculadoras', sufijo);

        await clicEn(`${PESOS} > .bloque-botones > .boton-vidrio`);
        await pantalla(corrida, 'reglas-pesos', 'Desde cuántos puntos es de puntaje alto', sufijo);
        await clicEn(`${PESOS} [aria-label="5 más"]`);
        await clicEn(`${PESOS} [type="submit"]`);
        await clicEn(`${PESOS} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'reglas-pesos-puestos', 'Guardados: cada auditoría', sufijo);
        const { aprobar_planeacion, puntaje } = lasReglas.politicas;
        const quedo = JSON.stringify([aprobar_planeacion, puntaje]);
        dice(quedo === '[true,{"alto":45}]', `queda ${quedo}`);
        lasReglas.comoSiempre();
      }),
    );
    await enLasDos(corrida, sufijo =>
      enSuParte(corrida, FRASES, 'Las de Varemo', async () => {
        await pantalla(corrida, 'frases', 'Conclusión sin hallazgos', sufijo);
        await clicEn(`${FRASE} .boton-vidrio`);
        await app.ventana.escribir('Para 2026, ');
        await clicEn(`${FRASE} .pregunta-quita .boton-acento`);
        await pantalla(corrida, 'frases-cambiar', 'Sin cifras ni datos de un cliente', sufijo);
      }),
    );
    await enSuParte(
      corrida,
      REGLAS,
      'Las cambian el titular de la licencia o un socio.',
      async () => {
        await pantalla(corrida, 'reglas-de-todos', 'La prueba de pólizas con filtros');
        await comoSeEscogen(corrida);
      },
      'auxiliar',
    );
  },
};
