// Lo que se le pide a esta compu: respaldar, bajar leyes, probarse, correr sola.
import type { Acciones } from './frases.ts';

const NO_GASTA = 'No gasta de tu límite de Claude.';

export const deLaCompu = {
  respaldar: ({ elegido = false }: { elegido?: boolean } = {}) => ({
    pregunta: '¿Respaldar ahora?',
    boton: 'Respaldar ahora',
    texto: `${elegido ? 'Guarda en la carpeta que elegiste' : 'Sube a tu OneDrive'}, cerrado con la llave de tu despacho, lo que cambió de tus auditorías.`,
    gasta: NO_GASTA,
    vuelta:
      'No borra los de antes: se guardan los de los últimos 14 días y uno de cada mes por 6 meses.',
  }),
  probarRespaldo: () => ({
    pregunta: '¿Probar el respaldo?',
    boton: 'Probarlo',
    texto:
      'Lo regresa a una carpeta aparte, revisa que cada archivo salga igual y la borra al terminar.',
    gasta: NO_GASTA,
    vuelta: 'No toca tus auditorías.',
  }),
  jurisprudencia: () => ({
    pregunta: '¿Bajar también la jurisprudencia?',
    boton: 'Bajarla',
    texto:
      'Además de las leyes, la Gaceta de la SCJN. Se baja sola, de su página oficial. La Revista del TFJA todavía no: consúltala en la suya.',
    gasta: 'Unos 1.2 GB de tu disco y de tu internet; no gasta de tu límite de Claude.',
    vuelta: 'Se puede quitar después, con “Fiscales y laborales”.',
  }),
  papelDePrueba: () => ({
    pregunta: '¿Hacer el papel de prueba?',
    boton: 'Hacer la prueba',
    texto:
      'Varemo hace un papel chiquito para ver que todo funciona en tu compu. Tarda unos 2 minutos.',
    gasta: 'Muy poco de tu límite de Claude: usa su modelo más chico.',
    vuelta: 'No toca tus auditorías: es con una empresa inventada.',
  }),
  rutinaSola: ({ resumen }: { resumen: string }) => ({
    pregunta: '¿Que corra sola?',
    boton: 'Que corra sola',
    texto: `La rutina del día corre sola ${resumen}, con la compu y Varemo abiertos.`,
    gasta: 'Cada vez gasta de tu límite de Claude, sin que nadie la pida.',
    vuelta: 'La regresas a “A mano” aquí mismo.',
  }),
  noEsperarCuenta: () => ({
    pregunta: '¿Ya no esperar?',
    boton: 'Ya no esperar',
    texto:
      'Se cancela el cambio de cuenta de Claude que esperaba a que terminara lo que corre: sigues con la misma cuenta.',
    vuelta: 'Lo puedes volver a pedir cuando quieras.',
  }),
  reabrirVaremo: ({ boton = 'Reabrir e instalar' }: { boton?: string } = {}) => ({
    pregunta: '¿Reabrir Varemo?',
    boton,
    texto: 'Varemo se cierra y vuelve a abrir solo, en la versión nueva.',
    vuelta: 'Sigues donde ibas, y lo que está en fila arranca al volver a abrir.',
  }),
} satisfies Acciones;
