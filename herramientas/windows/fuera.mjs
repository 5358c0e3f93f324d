// Lo que no corre en el Node para Windows, y por qué: el archivo entero, o esas pruebas suyas.
const ENTERO = [];

export const FUERA = {
  'abren al asistente o a los programas del plugin, que en Windows corren dentro de Linux': {
    'app/asistente/sesiones/principal/dos_auditorias.test.ts': ENTERO,
    'app/asistente/sesiones/principal/muertes.test.ts': ENTERO,
    'app/asistente/sesiones/principal/papel.test.ts': ENTERO,
    'app/asistente/sesiones/principal/proceso/historia.test.ts': ENTERO,
    'app/asistente/sesiones/principal/programa/claude.test.ts': ENTERO,
    'app/asistente/sesiones/principal/sesiones.test.ts': ENTERO,
    'app/asistente/sesiones/principal/vedado/llaves.test.ts': ENTERO,
    'app/asistente/sesiones/principal/vedado/sello.test.ts': ENTERO,
    'app/asistente/sesiones/principal/vedado/vedado.test.ts': ENTERO,
    'app/auditorias/lista/principal/alta.test.ts': ENTERO,
    'app/cimientos/programas/principal/programas.test.ts': ENTERO,
    'app/compu/claude/principal/conexion.test.ts': ENTERO,
    'app/compu/claude/principal/version/crear.test.ts': ENTERO,
    'app/distancia/decisiones/principal/platica.test.ts': ENTERO,
    'app/dudas/platicas/principal/crear.test.ts': ENTERO,
    'app/dudas/platicas/principal/escritos.test.ts': ENTERO,
  },
  'guiones de Linux hacen ahí de Windows o de Mac': {
    'app/cimientos/linux/principal/linux.test.ts': ENTERO,
    'app/cimientos/onedrive/principal/onedrive.test.ts': ENTERO,
    'app/compu/claude/principal/instalar.test.ts': ENTERO,
    'app/compu/disco/principal/disco.test.ts': ENTERO,
    'app/compu/faltas/principal/medir.test.ts': ENTERO,
    'app/compu/faltas/principal/pausa.test.ts': ENTERO,
    'app/compu/faltas/principal/piezas.test.ts': ENTERO,
    'app/compu/linux/principal/guion.test.ts': ENTERO,
    'app/compu/linux/principal/preparar.test.ts': ENTERO,
    'app/compu/paquetes/principal/paquetes.test.ts': ENTERO,
    'app/soporte/actualizar/principal/registro.test.ts': [
      'del instalador de la Mac, los últimos renglones con algo; de su firma, lo que diga codesign',
    ],
    'escritorio/cajas.test.ts': ENTERO,
  },
  'Windows no tiene tubos con lugar en el disco': {
    'app/cimientos/rutas/principal/rutas.test.ts': [
      'un archivo que no baja se corta, no se vuelve a leer y avisa que sigue atorado',
    ],
  },
  'abren un navegador, y aquí no hay uno de Windows': {
    'app/soporte/comentarios/principal/captura.test.ts': [
      'la captura tapa lo que no es de la aplicación, antes de guardarse',
    ],
    'escritorio/escritorio.test.ts': ENTERO,
    'escritorio/fotos.test.ts': ENTERO,
    'escritorio/navegador/proceso.test.ts': ENTERO,
    'escritorio/navegador/protocolo.test.ts': ENTERO,
    'escritorio/navegador/vivo.test.ts': ENTERO,
  },
  'Wine deja que varios abran el mismo canal': {
    'escritorio/turno.test.ts': ENTERO,
  },
  'Wine no sabe hacer ligas': {
    'app/asistente/sesiones/principal/proceso/orden.test.ts': [
      'una carpeta vedada se niega con su regla, y también el lugar al que llega su liga',
    ],
    'app/auditorias/lista/principal/mudanza.test.ts': [
      'sólo cambió de lugar si falta una carpeta de su último año o sus copias no están junto a ella',
    ],
    'app/cimientos/carpetas/principal/puerta.test.ts': [
      'por una liga que dejó el asistente no se lee ni se escribe lo de otra auditoría',
    ],
    'app/equipo/entre_compus/principal/abrir.test.ts': [
      'nada de fuera del legajo, ningún programa, ni un documento que dice ser otra cosa',
    ],
  },
};
