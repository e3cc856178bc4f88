/** Lets the app reach the local back end under its own address. */
export default { '/backends': { target: `http://127.0.0.1:${process.env.BACKEND_PORT}` } };
