import { setPasswordCosts } from "../identity/passwords";

// Before every file of tests. Those that guess passwords take back what a real one costs.
setPasswordCosts({ N: 2 ** 4, r: 8, p: 1 });
