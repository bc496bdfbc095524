/** The interpreter that has NumPy and SciPy: on Linux the system's own, since another may come first on the path. */
export const python = process.platform === "linux" ? "/usr/bin/python3" : "python";
