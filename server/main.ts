import { Timestamp } from "#domain/documents";

console.log(Timestamp.fromMillis(Date.now()).toDate().toISOString());
