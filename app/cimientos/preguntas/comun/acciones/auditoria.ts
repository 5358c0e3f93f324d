// Lo que se le pide a la auditoría entera: prepararla, revisar lo nuevo, cerrarla.
import { type Acciones, CON_QUIEN, LO_CAMBIAS, SE_DETIENE } from './frases.ts';

export const deLaAuditoria = {
  revisarNuevo: () => ({
    asistente: true,
    pregunta: '¿Revisar lo nuevo?',
    boton: 'Revisar lo nuevo',
    texto:
      'Baja lo que llegó a las carpetas del cliente y del equipo, lo acomoda por rubro y papel, pone al día los mapas, corre los papeles que ya se pueden y te dice qué llegó y qué falta pedir.',
    vuelta: SE_DETIENE,
  }),
  prepararAuditoria: () => ({
    asistente: true,
    pregunta: '¿Preparar la auditoría?',
    boton: 'Preparar la auditoría',
    texto:
      'Varemo revisa el legajo y las carpetas, te propone los rubros y arma la ficha de la empresa y la guía de fuentes del ejercicio. Te pregunta sólo lo que falte. La primera vez tarda varias horas.',
    vuelta: SE_DETIENE,
  }),
  decidirVisitas: () => ({
    asistente: true,
    pregunta: '¿Decidir las visitas?',
    boton: 'Decidir las visitas',
    texto:
      'El asistente te recomienda el periodo de la visita preliminar y el de la final, con su fundamento, y tú decides. Si la auditoría no está preparada, primero la prepara.',
    vuelta: SE_DETIENE,
  }),
  cerrarPreparacion: () => ({
    asistente: true,
    pregunta: '¿Cerrar la preparación?',
    boton: 'Cerrarla con el asistente',
    texto:
      'El asistente revisa qué falta para dejarla lista y la cierra si ya no falta nada importante. Lo que dependa de ti, te lo pregunta.',
    vuelta: SE_DETIENE,
  }),
  seguirPreparacion: () => ({
    asistente: true,
    pregunta: '¿Seguir con la preparación?',
    boton: 'Seguir con la preparación',
    texto:
      'El asistente sigue donde quedó, sin rehacer lo terminado, y se detiene solo antes de llegar al último 10 % de tu límite.',
    vuelta: SE_DETIENE,
  }),
  relanzar: ({ n = 1, nombres = 'lo que se detuvo' }: { n?: number; nombres?: string } = {}) => ({
    asistente: true,
    pregunta: n === 1 ? '¿Volver a lanzarlo?' : '¿Volver a lanzarlos?',
    boton: n === 1 ? 'Volver a lanzarlo' : 'Volver a lanzarlos',
    texto: `El asistente vuelve a lanzar ${nombres} desde donde se ${n === 1 ? 'quedó' : 'quedaron'}, si se puede, sin rehacer lo que ya esté. Al terminar, te dice qué salió.`,
    vuelta: SE_DETIENE,
  }),
  revelacionesAlcance: () => ({
    asistente: true,
    pregunta: '¿Que entre al alcance?',
    boton: 'Que entre',
    texto:
      'El asistente agrega a esta auditoría la lista de revelaciones contra las NIF. Corre cuando llegue el borrador de las notas: revisa cada nota contra lo que piden las NIF para esta empresa.',
    vuelta: SE_DETIENE,
  }),
  revelacionesAnotar: () => ({
    asistente: true,
    pregunta: '¿Anotarlo?',
    boton: 'Anotarlo',
    texto:
      'El asistente anota lo que dejó el papel aprobado: lo que falta o no alcanza en las notas llega aquí, con su NIF y su párrafo, y lo que va a la carta de observaciones.',
    vuelta: SE_DETIENE,
  }),
  paraFechar: ({ texto }: { texto: string }) => ({
    asistente: true,
    pregunta: '¿Pedírselo al asistente?',
    boton: 'Pedírselo',
    texto,
    vuelta: SE_DETIENE,
  }),
  reparto: () => ({
    pregunta: '¿Aprobar el reparto?',
    boton: 'Aprobar el reparto',
    texto: 'Cada compu ve lo que le toca, y queda con tu nombre.',
    vuelta: 'Lo puedes volver a aprobar con otro reparto.',
  }),
  encargadoAuditoria: ({ auditoria, nombre }: { auditoria: string; nombre?: string | null }) =>
    nombre
      ? {
          pregunta: `¿${auditoria} la lleva ${nombre}?`,
          boton: 'Guardar',
          texto: `${nombre} la ve en sus auditorías, esté o no en su compu, y la atiende desde ahí. Si otra persona la llevaba, deja de llevarla. ${CON_QUIEN}`,
          vuelta: LO_CAMBIAS,
        }
      : {
          pregunta: `¿${auditoria} se queda sin encargado?`,
          boton: 'Dejarla sin encargado',
          texto: `Nadie la lleva como encargado: sigue a la vista de quien la hace y de los socios. ${CON_QUIEN}`,
          vuelta: LO_CAMBIAS,
        },
  mandarCopia: ({
    empresa,
    si,
    apagada = false,
  }: {
    empresa: string;
    si: boolean;
    /** La del despacho: sin ella ninguna sube. */
    apagada?: boolean;
  }) =>
    si
      ? {
          pregunta: `¿Que ${empresa} mande su copia?`,
          boton: 'Que la mande',
          texto: apagada
            ? 'La copia del despacho está apagada. En cuanto se prenda, sube la suya, cifrada, y el socio la ve desde su compu.'
            : 'Sube su copia cifrada a la nube y el socio la ve desde su compu.',
          vuelta: LO_CAMBIAS,
        }
      : {
          pregunta: `¿Que ${empresa} deje de mandar su copia?`,
          boton: 'Que deje de mandarla',
          texto: apagada
            ? 'La copia del despacho está apagada. Cuando se prenda, la de esta auditoría no sube.'
            : 'Se borra su copia de la nube y el socio deja de verla. Lo que hay en esta compu no se toca.',
          vuelta: LO_CAMBIAS,
        },
  cerrarLegajo: () => ({
    peligro: true,
    pregunta: '¿Cerrar el legajo?',
    boton: 'Cerrar el legajo',
    texto:
      'Varemo copia lo último al legajo de la carpeta del equipo y lo sella. Todo cambio, de ahí en adelante, lleva su razón, quién y cuándo. Lo que siga en “Por aprobar” no se sella: se dice en su cierre, como lo que quedó abierto.',
    vuelta: 'No tiene vuelta atrás. Desde ese momento nada se borra.',
  }),
} satisfies Acciones;
