"""Las fechas de una auditoría que no se pueden pasar: cuáles son, cómo van y cuándo avisan."""
