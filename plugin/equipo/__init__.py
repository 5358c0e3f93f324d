"""Una auditoría entre varias compus."""
